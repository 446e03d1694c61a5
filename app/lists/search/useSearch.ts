import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import { serverTime } from '~/core/net/routing/serverClock';
import { fetchSearch } from '~/core/search/search';
import type { SearchAnswer } from '~/core/search/searchAnswer';
import { mergedStore } from '~/core/servers/serverStore';
import { useLoad } from '~/lib/async/useLoad';
import { noteKeysMoved } from '~/shell/gestures/movedKeys';
import type { SearchChoices, SearchEntry } from './searchChoices';
import { keepPlaces, whyIncomplete } from './shownHits';

export const minQueryLength = 2;

const daysBack = { week: 7, month: 30, year: 365 };

/** The time in seconds at which a "when" choice begins; none for any time. */
function searchSince(when: SearchChoices['when'], now: number): number | undefined {
  if (when === 'any') return undefined;
  if (when === 'day') return Math.floor(new Date(now).setHours(0, 0, 0, 0) / 1_000);
  return Math.floor(now / 1_000) - daysBack[when] * 86_400;
}

const roomOptions = { all: undefined, coding: 'none', rooms: 'only' };

/** The choices that the server must know of. The others only change what is shown of its answer. */
const requestChoices = ({ tools, sort, who, when, kind, sections, server, translate }: SearchEntry) => ({
  tools,
  sort: sort === 'thread' ? 'newest' : sort,
  who: who === 'anyone' ? undefined : who,
  when,
  rooms: roomOptions[kind],
  memory: sections.includes('memory'),
  server: server ?? undefined,
  translate,
});

const debounceMs = 250;

/** An answer on screen. */
interface Found extends SearchAnswer {
  /** The words and choices that it answers. */
  key: string;
  /** Slow servers are still searching. */
  isPart?: boolean;
}

/** What the last search page showed, for when the user comes back to its history entry. */
const lastShown = mergedStore<{ entry?: string; shown?: Found }>({});

/** Searches once the query and the choices have settled. What was found before stays until the answer is there. */
export function useSearch(choices: SearchEntry) {
  const entry = useLocation().key;
  const [shown, setShown] = useState(() => (lastShown.get().entry === entry ? lastShown.get().shown : undefined));
  useEffect(() => lastShown.set({ entry, shown }), [entry, shown]);

  const q = choices.query.trim();
  const { when, translate, ...options } = requestChoices(choices);
  const key = JSON.stringify([q, when, translate, options]);
  const isShort = q.length < minQueryLength;
  if (isShort && shown) setShown(undefined);

  const isCurrent = shown?.key === key;
  const whole = isCurrent && !shown.isPart ? shown : undefined;
  const lacksPages = ({ next, messages }: SearchAnswer) => next !== undefined && messages.length < choices.read;
  const isDone = whole && !whole.missing && !lacksPages(whole);

  const search = async (signal: AbortSignal) => {
    const since = searchSince(when, serverTime());
    const show = (found: Found) => {
      if (signal.aborted) return;
      noteKeysMoved();
      setShown((earlier) => (earlier?.key === key ? keepPlaces(earlier, found) : found));
    };
    const showPart = (part: SearchAnswer) => isCurrent || show({ ...part, key, isPart: true });
    let found =
      whole && lacksPages(whole)
        ? whole
        : { ...(await fetchSearch(q, { ...options, since, translate }, signal, showPart)), key };
    while (lacksPages(found)) {
      const words = found.translated?.to || found.q || q;
      const { messages, next, missing } = await fetchSearch(words, { ...options, since, next: found.next }, signal);
      found = {
        ...found,
        messages: [...found.messages, ...messages],
        next: messages.length > 0 ? next : undefined,
        missing: found.missing ?? missing,
      };
    }
    show(found);
    return found;
  };
  const { loading, error, reload } = useLoad(isShort || isDone ? null : [key, choices.read], search, {
    // Only typing has to settle.
    debounceMs: choices.read > 0 ? 0 : debounceMs,
    lacks: whyIncomplete,
  });
  return { shown, isCurrent, underWay: loading, error, retry: reload };
}
