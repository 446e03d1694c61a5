import { useLayoutEffect, useState } from 'react';
import { NavigationType, useLocation, useNavigationType } from 'react-router';
import { withoutForeignRefs } from '~/core/api/conversations/refs';
import { pageId, whenPageEnds } from '~/core/device/livePages';
import { type NewChatChoices, tabChoices } from '~/core/model/newChatChoices';
import { isSameServer } from '~/core/net/routing/byServer';
import { knownMove } from '~/core/net/routing/moved';
import { currentServerBase } from '~/core/servers/serverBase';
import { boxOf, newChatPurpose } from '~/core/sessions/drafts/box';
import { boxChoices, type Draft, draftStore, newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { useStore } from '~/lib/store';
import { type NewChatEntry, readEntry } from './entry';
import { initialForm } from './form/form';

const draft = draftStore(newChatDraftKey);
const box = boxOf(newChatDraftKey);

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
function arrivingChoices({ text, choices }: Draft, named: Named, isOpened: boolean): NewChatChoices {
  if (!choices || !text.trim()) return firstChoices(named);
  const about = (isOpened && named.about) || choices.about;
  const isNamed =
    (named.cwd && named.cwd !== choices.linkedFolder) ||
    (named.agent && named.agent !== choices.form.ownAgent) ||
    (named.server && !isSameServer(named.server, choices.server));
  const startsAnew = isOpened && !choices.person && isNamed;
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

/**
 * Makes a choice for what is in the box. It counts here at once, and is stored with the words. Those of another tab keep
 * theirs for as long as that is open.
 */
function choose(choices: NewChatChoices): void {
  const { text, at, page = pageId() } = draft.get();
  tabChoices.set({ text, choices });
  if (!text.trim()) return;
  const store = () => draft.set((now) => (now.text === text ? { ...now } : now));
  if (page === pageId()) store();
  else whenPageEnds(page, at * 1_000, store);
}

export function changeChoices(change: (now: NewChatChoices) => Partial<NewChatChoices>): void {
  const now = boxChoices(newChatDraftKey);
  if (now) choose({ ...now, ...change(now) });
}

/** Call it before the screen begins again with another server, which doesn't know the threads that the words refer to. */
export function prepareFor(server: string): void {
  const { words } = box.content();
  const known = withoutForeignRefs(words, server);
  if (known !== words) box.write(known);
}

/** Call it when the screen opens, or is opened anew with another address. */
export function openChoices(named: Named, isOpened: boolean): void {
  const choices = arrivingChoices({ ...draft.get(), choices: boxChoices(newChatDraftKey) }, named, isOpened);
  choose({ ...choices, server: knownMove(choices.server) ?? choices.server });
}

/** What was chosen for an empty box ends with the visit. */
export const closeChoices = () => tabChoices.set(null);

/**
 * The choices for the new chat. `visit` changes when the screen is opened with others; undefined until they are known.
 */
export function useNewChatChoices(): { choices: NewChatChoices; visit: string } | undefined {
  const location = useLocation();
  const type = useNavigationType();
  const [visit, setVisit] = useState<string>();
  const { search } = location;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the state changes as its parts are taken out
  useLayoutEffect(() => {
    openChoices(readEntry(location), isJustOpened(type));
    // biome-ignore lint/nursery/useReactCompiler: what a store tells here is drawn a frame later, and the page is blank until then
    setVisit(search);
  }, [search]);
  useLayoutEffect(() => closeChoices, []);
  // What was spoken elsewhere, or is about to be spoken, is for an agent.
  const { carry, start } = readEntry(location);
  const spokenAt = type === NavigationType.Pop ? undefined : (carry ?? start)?.at;
  useLayoutEffect(() => {
    if (spokenAt !== undefined) box.makeRoom();
  }, [spokenAt]);
  const kept = carry?.kept;
  useLayoutEffect(() => {
    // The user may have taken them up already, and changed them.
    if (kept && kept !== box.draftId()) box.take(kept);
  }, [kept]);
  const known = useStore(newChatPurpose);
  // Something else has taken the box: it begins anew. The screen stays, and whoever speaks into it goes on.
  const isFree = known === undefined;
  const [choices, setChoices] = useState(known);
  if (known && known !== choices) setChoices(known);
  // biome-ignore lint/correctness/useExhaustiveDependencies: only what was there before goes
  useLayoutEffect(() => {
    if (isFree && !boxChoices(newChatDraftKey)) openChoices(readEntry(location), true);
  }, [isFree]);
  return choices && visit === search ? { choices, visit } : undefined;
}
