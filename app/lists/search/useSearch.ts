import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { errorText } from '~/core/net/apiError';
import { fetchSearch } from '~/core/search/search';
import type { SearchAnswer } from '~/core/search/searchAnswer';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { whyMissing } from '~/sessions/chats/whyMissing';
import { noteKeysMoved } from '~/shell/gestures/secondTap';
import type { SearchChoices } from './searchChoices';
import { messageHitKey, whyIncomplete } from './shownHits';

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
export const requestChoices = ({ tools, sort, who, when, kind, sections, server }: SearchChoices) => ({
  tools,
  sort: sort === 'thread' ? 'newest' : sort,
  who: who === 'anyone' ? undefined : who,
  when,
  rooms: roomOptions[kind],
  memory: sections.includes('memory'),
  server: server ?? undefined,
});

const debounceMs = 250;
/** How many further pages are read without being asked for, and how long each is. */
const [mostPages, pageLength] = [20, 100];

const optionsNow = ({ when, ...options }: ReturnType<typeof requestChoices>) => ({
  ...options,
  since: searchSince(when, Date.now()),
});

/** Searches once the query and the choices have settled, and pages through the message hits. */
export function useSearch(choices: SearchChoices, translate: boolean, isEnough: (answer: SearchAnswer) => boolean) {
  const t = useTranslate();
  const q = choices.query.trim();
  const request = requestChoices(choices);
  const key = JSON.stringify([q, translate, request]);
  /** What the quick servers have found, while others are still searching. */
  const [part, setPart] = useState<SearchAnswer>();
  const last = useRef<SearchAnswer>(undefined);
  const readOn = async (of: SearchAnswer, signal: AbortSignal, limit?: number) => {
    const options = { ...optionsNow(request), next: of.next, limit };
    const { messages, next, missing } = await fetchSearch(of.translated?.to || of.q || q, options, signal);
    return { longer: { ...of, messages: [...of.messages, ...messages], next, isContinued: true }, missing };
  };
  const search = useLoad(
    q.length < minQueryLength ? null : key,
    async (signal): Promise<SearchAnswer> => {
      setPart(undefined);
      const take = (found: SearchAnswer) => {
        if (last.current?.search === key) noteKeysMoved();
        return { ...found, search: key };
      };
      const showPart = (found: SearchAnswer) => signal.aborted || setPart(take(found));
      // What is on screen must still be there when the same search is made again.
      const lastHit = last.current?.search === key && last.current.messages.at(-1);
      const isWhole = ({ messages, next }: SearchAnswer) =>
        !lastHit || next === undefined || messages.some((hit) => messageHitKey(hit) === messageHitKey(lastHit));
      let found = await fetchSearch(q, { ...optionsNow(request), translate }, signal, showPart);
      for (let page = 0; page < mostPages && !isWhole(found); page += 1) {
        const { longer, missing } = await readOn(found, signal, pageLength);
        found = { ...longer, missing: found.missing ?? missing };
      }
      return take(found);
    },
    { debounceMs, keepPrevious: 'briefly', lacks: whyIncomplete },
  );
  const { error, loading } = search;
  const isPart = loading && part?.search === key;
  const answer = isPart && search.data?.search !== key ? part : search.data;
  useEffect(() => {
    last.current = answer;
  }, [answer]);

  // While a search runs, the answer on screen is that of earlier choices.
  const current = loading || error ? undefined : answer;
  const [paging, setPaging] = useState<{ of: SearchAnswer; error?: string }>();
  const ownPaging = paging?.of === current ? paging : undefined;
  const continued = ownPaging && ownPaging.error === undefined ? ownPaging.of : undefined;

  const hasMore = current !== undefined && current.next !== undefined;
  const [pages, setPages] = useState({ of: key, count: 0 });
  const read = pages.of === key ? pages.count : 0;
  /** What there is may be on a later page. */
  const readsOn = hasMore && !ownPaging && read < mostPages && !isEnough(current);
  if (readsOn) {
    setPages({ of: key, count: read + 1 });
    setPaging({ of: current });
  }
  const limit = read ? pageLength : undefined;

  const appendPage = useEffectEvent((of: SearchAnswer, signal: AbortSignal) =>
    readOn(of, signal, limit).then(
      ({ longer, missing }) => {
        if (signal.aborted) return;
        search.setData(longer);
        if (missing) setPaging({ of: longer, error: formatItems(missing.map((server) => whyMissing(t, server))) });
      },
      (failure) => signal.aborted || setPaging({ of, error: errorText(failure) }),
    ),
  );
  useEffect(() => {
    if (!continued) return;
    const controller = new AbortController();
    void appendPage(continued, controller.signal);
    return () => controller.abort();
  }, [continued]);

  return {
    answer,
    error,
    loading,
    /** The answer lacks what some servers are still searching for. */
    isPart,
    retry: search.reload,
    /** Absent when there are no further message hits. */
    more: hasMore
      ? { loading: continued !== undefined, error: ownPaging?.error, load: () => setPaging({ of: current }) }
      : undefined,
  };
}

export type Search = ReturnType<typeof useSearch>;
