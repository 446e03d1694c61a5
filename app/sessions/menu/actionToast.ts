import type { ActionResult } from '~/core/sessions/changes/attempt';
import { translate } from '~/i18n/runtime';
import type { ChangeReport } from '~/lib/async/lateFailure';
import { createStore } from '~/lib/store';
import { clip } from '~/lib/text';

interface ActionToast {
  text: string;
  failed?: boolean;
  undo?: () => void;
  /** Takes that it has worked, once the toast can be read: a notice that tells of a failure goes. */
  report?: ChangeReport;
}

/** How the last action on a thread went. It waits for the next list if none is open. */
export const actionToast = createStore<ActionToast | undefined>(undefined);

/** How many actions have begun. */
let begun = 0;

const longestThing = 40;

/**
 * Call it when an action begins. What it returns shows in the toast how that went, with a way to take it back. `report`
 * takes it, too, for a user who sees no list. A failure may come late, so it names the `thing`.
 */
export function beginToast(report: ChangeReport, thing = ''): (result: ActionResult, undo?: () => void) => void {
  begun += 1;
  const turn = begun;
  return ({ ok, message }, undo) => {
    const label = clip(thing, longestThing);
    const text = ok || !label ? message : translate('common.labelled', { label, value: message });
    const next = message ? { text, failed: !ok, undo, report } : undefined;
    // The success of one action must not hide why another has just failed, nor take the place of a later one's Undo.
    actionToast.set((shown) => (shown && ok && (shown.failed || turn !== begun) ? shown : next));
    if (ok) report.worked();
    else report.failed(new Error(message));
  };
}
