import { backMarkLabel, muteLabel, quietLabel } from '~/core/sessions/holds/holdLabels';
import type { Hold } from '~/core/sessions/holds/holdRules';
import type { Mute, Reminder } from '~/core/sessions/rows/sessionRow';
import type { Translate } from '~/i18n/runtime';
import { nowSeconds } from '~/lib/time';
import { actionLabelKey, type ThreadAction } from './threadActions';

/** One key of a thread's menu. */
export interface ActionItem {
  /** An action's id, or the name of an entry that the screen adds. */
  key: string;
  label: string;
  /** The label names a state that is in force. */
  on?: boolean;
  testId?: string;
  className?: string;
  /** How many of the selected threads it applies to. */
  count?: number;
  onPick: () => void;
}

/** The states in force on a thread, or on all of the selected ones. */
export interface ActionToggles {
  /** An unread mark does not reach the chat's network. */
  markHereOnly?: boolean;
  markedUnread?: boolean;
  muted?: Mute | null;
  quiet?: Hold | null;
  remind?: Reminder | null;
  /** With these a tap ends the state at once, without its sheet. */
  muteOff?: () => void;
  quietOff?: () => void;
  /** Given when the action applies to only some of the selected threads. */
  count?: number;
}

function stateInForce(action: ThreadAction, t: Translate, toggles: ActionToggles) {
  const { markedUnread, muted, quiet, remind, muteOff, quietOff } = toggles;
  if (action === 'untop') return { label: t('thread.menuPinned') };
  if (action === 'mark-read' && markedUnread) return { label: t('thread.menuMarkedUnread') };
  if (action === 'mute' && muted) return { label: muteLabel(t, muted), end: muteOff };
  // A shift rule is not given up by one tap: that opens the sheet.
  if (action === 'quiet' && quiet) return { label: quietLabel(t, quiet), end: quiet.rule ? undefined : quietOff };
  if (action === 'remind' && remind && remind.at > nowSeconds()) return { label: backMarkLabel(t, remind) };
  return undefined;
}

/** The menu key of an action: its plain label, or the state that it has put in force. */
export function menuItemFor(
  action: ThreadAction,
  t: Translate,
  onPick: (action: ThreadAction) => void,
  toggles: ActionToggles = {},
): ActionItem {
  const { count, markHereOnly } = toggles;
  const state = count === undefined ? stateInForce(action, t, toggles) : undefined;
  return {
    key: action,
    label: state?.label ?? t(actionLabelKey(action, markHereOnly)),
    on: state !== undefined,
    testId: action === 'mark-read' ? 'mark-read' : undefined,
    count,
    onPick: state?.end ?? (() => onPick(action)),
  };
}
