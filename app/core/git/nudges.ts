import * as v from 'valibot';
import { validEntries } from '~/lib/data/schema';
import { storedStore, useStore } from '~/lib/store';

const lastsMs = 24 * 60 * 60 * 1_000;

/** When each repository suggestion was dismissed, in ms, by thread and suggestion. */
const setAside = storedStore('mivora.gitNudges.notNow', validEntries(v.number()), {});

const keyOf = (session: string, id: string) => `${session}:${id}`;
const isFresh = (at = 0) => Date.now() - at < lastsMs;

/** Dismisses a suggestion for a day. */
export const markNudgeNotNow = (session: string, id: string) =>
  setAside.set((all) => ({
    ...Object.fromEntries(Object.entries(all).filter(([, at]) => isFresh(at))),
    [keyOf(session, id)]: Date.now(),
  }));

/** Components pass the result of `useNudgesSetAside`, so that they re-render when it changes. */
export const isNudgeNotNow = (session: string, id: string, all = setAside.get()) => isFresh(all[keyOf(session, id)]);
export const useNudgesSetAside = () => useStore(setAside);
