import { useState } from 'react';
import { groupBy } from '~/lib/data/lists';
import { readStored, writeStored } from '~/lib/storage';

export interface Place {
  country?: string;
  state?: string;
  city?: string;
}

type PlaceOf = (name: string) => Place | undefined;

const levels = ['country', 'state', 'city'] as const;

/** A list of people narrowed by where they come from: country, then state, then city. */
export interface PlacePath {
  path: string[];
  /** The last place of the path; empty for everywhere. */
  where: string;
  /** How many names the path matches. */
  here: number;
  /** The places one level down, those with the most names first. */
  next: [place: string, count: number][];
  matches: (name: string) => boolean;
  set: (path: string[]) => void;
}

/** Follows a wanted path for as long as some name lies on it. */
export function narrowByPlace(names: readonly string[], placeOf: PlaceOf, wanted: string[]): Omit<PlacePath, 'set'> {
  const path: string[] = [];
  let here = names;
  let below: Map<string, string[]> | undefined;
  for (const level of levels) {
    const places = groupBy(here, (name) => placeOf(name)?.[level] ?? '');
    places.delete('');
    const place = wanted[path.length] ?? '';
    const there = places.get(place);
    if (!there) {
      below = places;
      break;
    }
    path.push(place);
    here = there;
  }
  const next = [...(below ?? [])].map(([place, there]): [string, number] => [place, there.length]);
  return {
    path,
    where: path.at(-1) ?? '',
    here: here.length,
    next: next.sort(([one, oneCount], [other, otherCount]) => otherCount - oneCount || one.localeCompare(other)),
    matches: (name) => levels.every((level, at) => at >= path.length || placeOf(name)?.[level] === path[at]),
  };
}

/** The place path of one list, stored under `storageKey`. */
export function usePlacePath(names: readonly string[], placeOf: PlaceOf, storageKey: string): PlacePath {
  const [stored, setStored] = useState(() => readStored(storageKey));
  const set = (path: string[]) => {
    writeStored(storageKey, path.join('|'));
    setStored(path.join('|'));
  };
  return { ...narrowByPlace(names, placeOf, stored.split('|')), set };
}
