import { useState } from 'react';
import { type OrgHeading, setOrgState, triggerNote } from '~/core/api/organiser/org';
import { errorText } from '~/core/net/apiError';
import { orgConfig } from '~/core/org/orgConfig';
import { doneStateFor } from '~/core/org/orgStates';
import { translate } from '~/i18n/runtime';
import { agendaKey } from './agendaDays';

interface DoneToast {
  text: string;
  undo?: () => void;
  failed?: boolean;
}

/** Marks an item done on the server. `revert` is absent where that set off more than a change of its state. */
async function sendDone({ path, at, title, state }: OrgHeading) {
  const change = await setOrgState(path, at, title, doneStateFor(orgConfig(), path));
  if (change.repeated) return { text: translate('thread.nextOn', { title, date: change.next }) };
  const text = translate('thread.doneTitle', { title });
  const triggered = triggerNote(change);
  if (triggered) return { text: `${text}. ${triggered}` };
  return { text, revert: () => setOrgState(change.path || path, change.at ?? at, title, state) };
}

/** Marks Org items done: an item hides at once, and a toast tells the outcome. `refresh` follows every change. */
export function useMarkDone(refresh: () => void) {
  const [hidden, setHidden] = useState<{ key: string; sent: boolean }[]>([]);
  const [toast, setToast] = useState<DoneToast>();
  const showFailure = (failure: unknown) => setToast({ text: errorText(failure), failed: true });

  const undo = async (revert: () => Promise<unknown>) => {
    setToast(undefined);
    await revert().catch(showFailure);
    refresh();
  };

  const markDone = async (item: OrgHeading) => {
    const key = agendaKey(item);
    setHidden((all) => [...all, { key, sent: false }]);
    const done = await sendDone(item).catch(showFailure);
    setHidden((all) => [...all.filter((other) => other.key !== key), ...(done ? [{ key, sent: true }] : [])]);
    if (done) {
      const { text, revert } = done;
      setToast({ text, undo: revert && (() => undo(revert)) });
    }
    refresh();
  };

  return {
    markDone,
    isHidden: (item: OrgHeading) => hidden.some(({ key }) => key === agendaKey(item)),
    /** Call it with every fresh list. Items whose change is still on its way stay hidden. */
    resetHidden: () => setHidden((all) => all.filter(({ sent }) => !sent)),
    toast,
    dismiss: () => setToast(undefined),
  };
}

export type MarkDone = ReturnType<typeof useMarkDone>;
