/*
 * Builds the long-press handlers that open the reaction sheet for the current message, by putting
 * its id in the shared sheet store.
 */
import { useContext } from 'react';
import { useMessage } from '~/conversation/kit/Messages';
import { ThreadActionsContext } from '~/conversation/thread/actions/context';
import { useLongPress } from '~/shell/gestures/useLongPress';

const longPressMs = 450;

/**
 * Looks at ancestors as well, so a press on an icon inside a button counts.
 */
const isControl = (target: Element) => target.closest('a, button, [role="button"], input, textarea') !== null;

/** Handlers for a bubble whose long press opens the reaction sheet; none when disabled. */
export function useLongPressReact(enabled: boolean) {
  const { id } = useMessage();
  const actions = useContext(ThreadActionsContext);
  // Clears any text selection before the sheet opens.
  const open = () => {
    getSelection()?.removeAllRanges();
    actions?.reactions.sheet.set(id);
  };
  return useLongPress(enabled && actions ? open : undefined, {
    ms: longPressMs,
    vibrationMs: 20,
    ignores: isControl,
    shared: true,
  });
}
