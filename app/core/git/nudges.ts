import * as v from 'valibot';
import { validEntries } from '~/lib/data/schema';
import { storedStore, useStore } from '~/lib/store';

const hiddenForMs = 24 * 60 * 60 * 1_000;

/** When each repository suggestion was dismissed, in ms, by thread and suggestion. */
const hiddenAt = storedStore('mivora.gitNudges.notNow', validEntries(v.number()), {});

const keyOf = (session: string, id: string) => `${session}:${id}`;
const isFresh = (at = 0) => Date.now() - at < hiddenForMs;

/** Dismisses a suggestion for a day. */
export const markNudgeNotNow = (session: string, id: string) =>
  hiddenAt.set((all) => ({
    ...Object.fromEntries(Object.entries(all).filter(([, at]) => isFresh(at))),
    [keyOf(session, id)]: Date.now(),
  }));

/** Components pass the result of `useHiddenNudges`, so that they re-render when it changes. */
export const isNudgeNotNow = (session: string, id: string, all = hiddenAt.get()) => isFresh(all[keyOf(session, id)]);
export const useHiddenNudges = () => useStore(hiddenAt);
