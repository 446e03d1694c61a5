import { useAnswerContext } from '~/conversation/AnswerContext';
import { useMessage } from '~/conversation/kit/Messages';
import { useLongPress } from '~/shell/gestures/useLongPress';

const longPressMs = 450;

const isControl = (target: Element) => target.closest('a, button, [role="button"], input, textarea') !== null;

/** Handlers for a bubble whose long press opens the reaction sheet; none when disabled. */
export function useLongPressReact(enabled: boolean) {
  const { id } = useMessage();
  const { react, setReactingOn } = useAnswerContext();
  const open = () => {
    getSelection()?.removeAllRanges();
    setReactingOn?.(id);
  };
  const active = enabled && react && setReactingOn;
  return useLongPress(active ? open : undefined, {
    ms: longPressMs,
    vibrationMs: 20,
    ignores: isControl,
    shared: true,
  });
}
