import { useRef } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { moveNoteQuestion, type NotePlace } from '~/composer/ask/noteQuestion';
import { fetchOrgFile, type OrgFile } from '~/core/api/organiser/org';
import { headingHref } from '~/core/net/links/threadLinks';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { translate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { type FoundHeading, findHeading, headingOf } from './findHeading';

/** What the address says of the heading. Only that of a row in a list, which may be behind, has its state. */
function readAddress(search: string): { title: string; state?: string } {
  const query = new URLSearchParams(search);
  return { title: query.get('title') ?? '', state: query.get('state') ?? undefined };
}

/**
 * Loads a note, or a heading of it. The list that led here may be behind, and others may move the heading later: the page
 * follows it.
 */
export function useNote(path: string, at: number, server: string) {
  const navigate = useNavigate();
  const { search, state: routerState } = useLocation();
  /** The title of the heading that is open; empty for a whole file. */
  const opened = useRef<string>(undefined);

  const find = async (signal?: AbortSignal): Promise<FoundHeading | undefined> => {
    const options = { signal, server };
    const sought = opened.current === undefined ? readAddress(search) : { title: opened.current };
    return sought.title
      ? findHeading({ path, at, ...sought }, options)
      : { note: await fetchOrgFile(path, at, options) };
  };
  const load = useLoad<OrgFile>([path, at, serverKeyAt(server)], async (signal) => {
    const isListed = readAddress(search).state !== undefined;
    const openedAt = location.href;
    const goTo = async (address: string) => {
      // This page stays until the code of the one that the user has opened since is there.
      if (location.href === openedAt) await navigate(address, { replace: true, state: routerState });
    };
    const found = await find(signal);
    const { movedTo } = found ?? {};
    if (movedTo) {
      // On the way from a list, what was written at the old place is about the heading that stands there now.
      if (!isListed) moveNoteQuestion(server, { path, at }, movedTo);
      await goTo(headingHref({ ...movedTo, state: undefined }, server));
    }
    const place = movedTo ?? { path, at };
    const note = found?.note ?? (await fetchOrgFile(place.path, place.at, { signal, server }));
    opened.current = at ? headingOf(note, server).title : '';
    // From now on its state may change. A reload, or Forward, must not look for another one that is still in this state.
    if (isListed && !movedTo) void goTo(search.replace(/&state=[^&]*/, ''));
    return note;
  });

  /** Returns where the heading stands by now. What others have made of its text there shows then, too. */
  async function findPlace(): Promise<NotePlace> {
    const found = await find();
    if (found?.movedTo) return { path: found.movedTo.path, at: found.movedTo.at };
    // The page stays as it is: a second press must not be about what stands there now.
    if (!found) throw new Error(translate('org.noteChanged'));
    if (found.note.text !== load.data?.text) load.reload();
    return { path, at };
  }

  return {
    ...load,
    findPlace,
    /** Shows what others have made of the text, and follows the heading if that has moved as well. */
    async refresh(signal: AbortSignal): Promise<void> {
      const place = await findPlace();
      if (place.path === path && place.at === at) return;
      const { text } = await fetchOrgFile(place.path, place.at, { signal, server });
      if (text !== load.data?.text) load.reload();
    },
  };
}
