import type { Translate } from '~/i18n/runtime';
import { type ActionToggles, actionLabelKey, type ThreadAction, threadActions } from './threadActions';

/** One key of a thread's menu. */
export interface ActionItem {
  /** An action's id, or the name of an entry that the screen adds. */
  key: string;
  /** The action that such an entry stands behind. By default it comes first. */
  after?: ThreadAction;
  label: string;
  /** The label names a state that is in force. */
  on?: boolean;
  testId?: string;
  className?: string;
  /** How many of the selected threads it applies to. */
  count?: number;
  onPick: () => void;
}

/** The menu key of an action: its plain label, or the state that it has put in force. */
export function menuItemFor(
  action: ThreadAction,
  t: Translate,
  onPick: (action: ThreadAction) => void,
  toggles: ActionToggles = {},
): ActionItem {
  const { count, markHereOnly } = toggles;
  const { state: stateOf, testId } = threadActions[action];
  const state = (count === undefined && stateOf?.(toggles, t)) || undefined;
  return {
    key: action,
    label: state?.label ?? t(actionLabelKey(action, markHereOnly)),
    on: state !== undefined,
    testId,
    count,
    onPick: state?.end ?? (() => onPick(action)),
  };
}
