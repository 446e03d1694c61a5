import { toError } from '~/lib/async/toError';
import type { Clock } from '~/lib/time';

interface Deps {
  clock: Pick<Clock, 'after'>;
  /** Asks the server whether the code has been entered. */
  check: () => Promise<{ signed_in: boolean; user: string; interval?: number }>;
  onSignedIn: (user: string) => void;
  onFailed: (error: Error) => void;
}

const usualSeconds = 5;

/** Checks at the pace the server asks for, until the user has entered the code. Returns a function that stops it. */
export function waitForCode(firstSeconds: number | undefined, { clock, check, onSignedIn, onFailed }: Deps) {
  let stopped = false;
  let cancelTimer = () => {};

  const checkAfter = (seconds: number) => {
    cancelTimer = clock.after(seconds * 1_000, () =>
      check().then(
        (answer) => {
          if (stopped) return;
          if (answer.signed_in) onSignedIn(answer.user);
          else checkAfter(answer.interval || seconds);
        },
        (thrown) => stopped || onFailed(toError(thrown)),
      ),
    );
  };
  checkAfter(firstSeconds || usualSeconds);

  return () => {
    stopped = true;
    cancelTimer();
  };
}
