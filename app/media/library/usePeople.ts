import { useEffect, useEffectEvent, useState } from 'react';
import {
  fetchMediaPeople,
  fetchMediaPerson,
  type LibraryItem,
  type PersonPlace,
  type PersonProfile,
} from '~/core/api/media/mediaLibrary';
import { toError } from '~/lib/async/toError';
import { useLoad } from '~/lib/async/useLoad';
import { whenWorthRetry } from '~/lib/async/worthRetry';
import { own } from '~/lib/data/records';
import type { LibraryKind } from '~/media/page/tabNames';
import { usePlacePath } from '~/media/ui/lists/placePath';
import { groupPeople } from './model/groups';

/** How long the server gets to look up the people that it did not know yet. */
const askAgainMs = 20_000;

type Places = Record<string, PersonPlace>;

/** Asks where people are from, and once more if some are not known yet. Returns a function that stops it. */
export function loadPlaces(kind: string, names: string[], onPlaces: (places: Places) => void): () => void {
  const left = new AbortController();
  const { signal } = left;
  let stopWaiting = () => {};
  const ask = async (isFirst: boolean) => {
    try {
      const { places } = await fetchMediaPeople(kind, names, signal);
      if (signal.aborted) return;
      onPlaces(places);
      if (!isFirst || Object.keys(places).length >= names.length) return;
      const timer = setTimeout(() => ask(false), askAgainMs);
      stopWaiting = () => clearTimeout(timer);
    } catch (error) {
      if (!signal.aborted) stopWaiting = whenWorthRetry(toError(error), () => void ask(isFirst));
    }
  };
  void ask(true);
  return () => {
    left.abort();
    stopWaiting();
  };
}

const peopleKinds: Record<LibraryKind, string> = { music: 'artist', book: 'author', podcast: 'show' };

function usePlaces(kind: LibraryKind, names: string[]): Places {
  const [places, setPlaces] = useState<Places>({});
  const nameSet = names.toSorted().join('\n');
  const load = useEffectEvent(() => loadPlaces(peopleKinds[kind], names, setPlaces));
  useEffect(() => (nameSet ? load() : undefined), [nameSet]);
  return places;
}

/** A person's profile, which is asked for once. */
function useProfile(kind: LibraryKind, name = ''): PersonProfile | undefined {
  const [profiles, setProfiles] = useState<ReadonlyMap<string, PersonProfile | undefined>>(new Map());
  useLoad(name && !profiles.has(name) ? name : null, async (signal) => {
    const { profile } = await fetchMediaPerson(peopleKinds[kind], name, signal);
    if (!signal.aborted) setProfiles((known) => new Map(known).set(name, profile));
  });
  return profiles.get(name);
}

/** The people of the rows with their places, and the one who is open. Without rows nothing is asked. */
export function usePeople(kind: LibraryKind, rows: LibraryItem[] | undefined, opened: string | undefined) {
  const groups = groupPeople(rows ?? [], kind);
  const names = groups.map(({ name }) => name);
  const places = usePlaces(kind, names);
  const placeOf = (name: string) => own(places, name);
  const placePath = usePlacePath(names, placeOf, `mivora.media.where.${kind}`);
  const open = groups.find(({ key }) => key === opened);
  return { groups, placeOf, placePath, open, profile: useProfile(kind, open?.name) };
}

export type People = ReturnType<typeof usePeople>;
