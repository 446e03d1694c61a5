import type { SpeechNow } from '~/core/api/speech/speech';
import { fetchConversationLog } from '~/core/thread/log';
import { readMessages, type SentenceRecord, type ServerMessage } from '~/core/thread/messageTypes';
import { isSpokenTurn } from '~/core/thread/spoken/sentenceTimeline';
import { createStore, useStore } from '~/lib/store';
import { sentenceStarts } from './sentenceLookup';
import { type ReplySentences, sentencesOf } from './speechTimelines';

const logLimit = 30;

/** The fields of the speech record that name the reply being read. */
export type ReplyBeingRead = Pick<SpeechNow, 'live' | 'session' | 'turn'> | null;

interface Published {
  latest: ReplySentences;
  /** As it was when a sentence or its start was last added. Screens read this one, so that a streamed word redraws none. */
  drawn: ReplySentences;
}

interface Loaded {
  key: string;
  request: Promise<ReplySentences | null>;
  timeline: ReplySentences | null;
}

/** The live replies that conversation views show, by thread. */
const published = createStore<ReadonlyMap<string, Published>>(new Map());
/** The one reply that was fetched because no view shows it. */
const loaded = createStore<Loaded | null>(null);

const replyKey = (now: ReplyBeingRead) => [now?.session, now?.turn?.id, now?.turn?.at].join('|');

const sameOutline = (one: ReplySentences, other: ReplySentences) =>
  one.sentences.length === other.sentences.length &&
  one.offsets.length === other.offsets.length &&
  one.offsets.at(-1) === other.offsets.at(-1);

/** Tells the player the sentences of the live reply that a thread shows, or null when it shows none any more. */
export function publishTimeline(session: string | null | undefined, timeline: SentenceRecord | null): void {
  if (!session) return;
  const latest = sentencesOf(timeline);
  const all = new Map(published.get());
  const drawn = all.get(session)?.drawn;
  if (latest) all.set(session, { latest, drawn: drawn && sameOutline(drawn, latest) ? drawn : latest });
  else all.delete(session);
  published.set(all);
}

const publishedTimeline = (now: ReplyBeingRead) => published.get().get(now?.session ?? '')?.latest ?? null;

const loadedFor = (entry: Loaded | null, now: ReplyBeingRead) => (entry?.key === replyKey(now) ? entry : null);

/** The timeline of the reply being read, as far as it is known without a request. */
export const knownTimeline = (now: ReplyBeingRead) =>
  publishedTimeline(now) ?? loadedFor(loaded.get(), now)?.timeline ?? null;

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
  const shown = publishedTimeline(now);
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
  const shown = useStore(published, (all) => all.get(now?.session ?? '')?.drawn);
  const fetched = useStore(loaded, (entry) => loadedFor(entry, now)?.timeline);
  return now?.live ? (shown ?? fetched ?? null) : null;
}

/** The seconds at which its sentences begin, for the marks of a seek line. */
export function useSentenceMarks(now: ReplyBeingRead): number[] {
  const timeline = useSpeechTimeline(now);
  return timeline ? sentenceStarts(timeline) : [];
}
