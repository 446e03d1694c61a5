import { useLayoutEffect, useState } from 'react';
import { NavigationType, useLocation, useNavigationType } from 'react-router';
import { currentServerBase } from '~/core/pairing/serverBase';
import { type Draft, draftStore, newChatDraftKey } from '~/core/sessions/drafts/drafts';
import type { NewChatChoices } from '~/core/sessions/drafts/newChatChoices';
import { createStore, useStore } from '~/lib/store';
import { type NewChatEntry, readEntry } from './entry';
import { initialForm } from './form/form';

const draft = draftStore(newChatDraftKey);

type Named = Pick<NewChatEntry, 'cwd' | 'agent' | 'server' | 'tags' | 'about'>;

/** The choices of a new chat for which the user has written nothing yet. */
const firstChoices = ({ cwd, agent, tags, server, about }: Named): NewChatChoices => ({
  server: server || currentServerBase(),
  way: '',
  form: initialForm({ cwd, agent, tags }),
  linkedFolder: cwd,
  about,
});

/**
 * The choices with which the screen opens: those that the stored words were written for. An address that names others
 * starts anew, but only when a key or a link has just opened it. A person stays chosen all the same: their words must
 * never become an agent's by way of an address.
 */
export function arrivingChoices({ text, choices }: Draft, named: Named, isOpened: boolean): NewChatChoices {
  if (!choices || !text.trim()) return firstChoices(named);
  const about = (isOpened && named.about) || choices.about;
  const startsAnew = isOpened && !choices.person && (named.cwd || named.agent || named.server);
  return { ...(startsAnew ? firstChoices(named) : choices), about };
}

/** Whether the page's first load has been looked at. */
let isLoadKnown = false;

/** Whether a key or a link has just opened the present address, which Back, a reload and a restart have not. */
function isJustOpened(type: NavigationType): boolean {
  const isFirst = !isLoadKnown;
  isLoadKnown = true;
  if (type !== NavigationType.Pop) return true;
  const [load] = performance.getEntriesByType('navigation') as PerformanceNavigationTiming[];
  return isFirst && load?.type === 'navigate' && load.name === location.href;
}

export const changeChoices = (change: (now: NewChatChoices) => Partial<NewChatChoices>) =>
  draft.set((now) => (now.choices ? { ...now, choices: { ...now.choices, ...change(now.choices) } } : now));

/** Begins again with the defaults of a server. */
export const chooseServer = (server: string) =>
  changeChoices(({ about }) => firstChoices({ cwd: '', agent: '', tags: [], server, about }));

/**
 * The choices for the new chat, which are stored beside its words. `visit` changes when the screen is opened with others;
 * undefined until they are known.
 */
export function useNewChatChoices(): { choices: NewChatChoices; visit: string } | undefined {
  const location = useLocation();
  const type = useNavigationType();
  const [opened] = useState(() => createStore<string | null>(null));
  const { search } = location;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the state changes as its parts are taken out
  useLayoutEffect(() => {
    const entry = readEntry(location);
    const isOpened = isJustOpened(type);
    draft.set((now) => ({ ...now, choices: arrivingChoices(now, entry, isOpened) }));
    opened.set(search);
  }, [search]);
  const choices = useStore(draft, (now) => now.choices);
  const visit = useStore(opened);
  return choices && visit === search ? { choices, visit } : undefined;
}
