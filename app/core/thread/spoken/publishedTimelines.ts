import { useId, useLayoutEffect, useSyncExternalStore } from 'react';
import { fetchConversationLog } from '~/core/api/conversations/log';
import type { SpeechNow } from '~/core/api/speech/speech';
import { readMessages, type ServerMessage } from '~/core/model/messageTypes';
import { createStore, useStore } from '~/lib/store';
import { currentSentence } from './followAlong';
import {
  isSpokenTurn,
  type ReplySentences,
  type SentenceTimeline,
  sentenceStarts,
  sentencesOf,
} from './sentenceTimeline';

const logLimit = 30;
const tickMs = 250;

/** The fields of the speech record that name the reply being read. */
export type ReplyBeingRead = Pick<SpeechNow, 'live' | 'session' | 'turn'> | null;

interface Published {
  session: string;
  clock: SentenceTimeline;
  /** Its sentences when one or its start was last added. Screens read these, so that a streamed word redraws none. */
  drawn: ReplySentences;
}

interface Loaded {
  key: string;
  request: Promise<ReplySentences | null>;
  timeline: ReplySentences | null;
}

/**
 * The clocks of the replies being read, by the component that publishes them: an open thread, or a page that follows
 * its log. Both may show the same thread, and one of them closes first.
 */
const published = createStore<ReadonlyMap<string, Published>>(new Map());
/** The one reply that was fetched because no view shows it. */
const loaded = createStore<Loaded | null>(null);

/** Another one for each reply; empty while none is read. */
export const replyKey = (now: ReplyBeingRead) => (now?.live ? [now.session, now.turn?.id, now.turn?.at].join('|') : '');

/** Whether a clock has no more than words that were added to a sentence. */
const sameOutline = (one: ReplySentences, other: ReplySentences) =>
  one.sentences.length === other.sentences.length &&
  one.sentences.every((sentence, at) => other.sentences[at]?.startsWith(sentence)) &&
  one.offsets.length === other.offsets.length &&
  one.offsets.at(-1) === other.offsets.at(-1);

const publishedFor = (all: ReadonlyMap<string, Published>, session: string | undefined) =>
  [...all.values()].findLast((one) => one.session === session);

/** Tells the page where the voice is in a thread's reply, or with null that `publisher` doesn't show it any more. */
export function publishTimeline(session: string, clock: SentenceTimeline | null, publisher = session): void {
  published.set((all) => {
    if (!clock && !all.has(publisher)) return all;
    const next = new Map(all);
    const drawn = publishedFor(all, session)?.drawn;
    if (clock) next.set(publisher, { session, clock, drawn: drawn && sameOutline(drawn, clock) ? drawn : clock });
    else next.delete(publisher);
    return next;
  });
}

/** Publishes a clock for as long as the component is mounted. */
export function usePublishedTimeline(session: string, clock: SentenceTimeline | null): void {
  const publisher = useId();
  useLayoutEffect(() => publishTimeline(session, clock, publisher), [session, clock, publisher]);
  useLayoutEffect(() => () => publishTimeline('', null, publisher), [publisher]);
}

const publishedClock = (session: string | undefined) => publishedFor(published.get(), session)?.clock ?? null;

/** Notifies whenever another sentence may be spoken. */
function onSpokenTime(session: string, listener: () => void): () => void {
  let timer: ReturnType<typeof setInterval> | undefined;
  const follow = () => {
    clearInterval(timer);
    if (publishedClock(session)?.paused === false) timer = setInterval(listener, tickMs);
    listener();
  };
  const unsubscribe = published.subscribe(follow);
  follow();
  return () => {
    unsubscribe();
    clearInterval(timer);
  };
}

/** The index of the sentence being spoken in a thread; -1 while nothing tells. */
export const useSpokenSentence = (session: string): number =>
  useSyncExternalStore(
    (listener) => onSpokenTime(session, listener),
    () => {
      const clock = publishedClock(session);
      // A clock that was just set may be a moment ahead.
      return clock ? currentSentence(clock, Math.max(Date.now(), clock.anchorMs)) : -1;
    },
  );

const loadedFor = (entry: Loaded | null, now: ReplyBeingRead) => (entry?.key === replyKey(now) ? entry : null);

/** The timeline of the reply being read, as far as it is known without a request. */
export const knownTimeline = (now: ReplyBeingRead) =>
  publishedClock(now?.session) ?? loadedFor(loaded.get(), now)?.timeline ?? null;

function findTimeline(messages: ServerMessage[], now: ReplyBeingRead): ReplySentences | null {
  const timelineOf = (message?: ServerMessage) =>
    sentencesOf(message?.spoken?.live) ?? sentencesOf(message?.spoken?.timeline);
  return timelineOf(
    messages.find((message) => isSpokenTurn(message, now) && timelineOf(message)) ??
      messages.findLast((message) => sentencesOf(message.spoken?.live)),
  );
}

/** The timeline of the reply being read, fetched from the thread's log when no view has published it. */
export async function loadTimeline(now: ReplyBeingRead): Promise<ReplySentences | null> {
  const shown = publishedClock(now?.session);
  if (shown || !now?.live || !now.session) return shown;
  const cached = loadedFor(loaded.get(), now);
  if (cached) return cached.request;

  const request = fetchConversationLog(now.session, undefined, { limit: logLimit }).then(
    (log) => findTimeline(readMessages(log.messages), now),
    () => null,
  );
  const entry = { key: replyKey(now), request, timeline: null };
  loaded.set(entry);
  const timeline = await request;
  // A miss is not kept, so that the next call asks again.
  if (loaded.get() === entry) loaded.set(timeline && { ...entry, timeline });
  return timeline;
}

/** The published or loaded timeline of the reply being read. */
export function useSpeechTimeline(now: ReplyBeingRead): ReplySentences | null {
  const shown = useStore(published, (all) => publishedFor(all, now?.session)?.drawn);
  const fetched = useStore(loaded, (entry) => loadedFor(entry, now)?.timeline);
  return now?.live ? (shown ?? fetched ?? null) : null;
}

/** The seconds at which its sentences begin, for the marks of a seek line. */
export function useSentenceMarks(now: ReplyBeingRead): number[] {
  const timeline = useSpeechTimeline(now);
  return timeline ? sentenceStarts(timeline) : [];
}
