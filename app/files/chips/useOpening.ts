import { useAction } from '~/lib/async/useAction';

/** The state of a key that opens a file, and its click handler. A click while it is opening does nothing. */
export function useOpening(open: () => Promise<unknown>) {
  const { busy, error, run } = useAction();
  const settled = error ? 'failed' : 'idle';
  return [busy ? 'opening' : settled, () => void run('open', open)] as const;
}
