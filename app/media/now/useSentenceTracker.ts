import { useEffect, useState } from 'react';
import * as v from 'valibot';
import { fetchConversationLog } from '~/core/api/conversations/log';
import { liveRecord } from '~/core/model/messageTypes';
import { usePublishedTimeline, useSpokenSentence } from '~/core/thread/spoken/publishedTimelines';
import {
  delayTimeline,
  type SentenceTimeline,
  type SpokenTurn,
  setTimelinePaused,
  timelineFrom,
} from '~/core/thread/spoken/sentenceTimeline';
import { startPoller } from '~/lib/async/poller';
import { flag, id, list, maybe } from '~/lib/data/fields';
import { useElapsedSkew } from '~/speech/follow/useElapsedSkew';
import { usePausePress } from '~/speech/follow/usePausePress';
import { useSpeech } from '~/speech/store/useSpeech';

const sameTimeS = 0.01;

const logLine = v.object({ ...liveRecord.entries, id: maybe(id), live: flag });
const log = v.object({ lines: list(logLine) });

type LogLine = v.InferOutput<typeof logLine>;

/** Of the lines being read, the one of a turn: by id, else by time, else the last. */
export function liveLineOf<Line extends Pick<LogLine, 'id' | 'at' | 'live'>>(lines: Line[], turn: SpokenTurn) {
  const live = lines.filter((line) => line.live);
  return (
    live.find((line) => turn.id !== undefined && String(line.id) === String(turn.id)) ??
    live.find((line) => line.at !== undefined && Math.abs(line.at - turn.at) < sameTimeS) ??
    live.at(-1)
  );
}

/** Asks a thread how far the reading of a turn has come; null when it is not being read. */
async function fetchLiveTimeline(
  session: string,
  turn: SpokenTurn,
  signal: AbortSignal,
): Promise<SentenceTimeline | null> {
  const askedAt = Date.now();
  const { lines } = v.parse(log, await fetchConversationLog(session, signal, { messages: false }));
  const answeredAt = Date.now();
  const line = liveLineOf(lines, turn);
  return timelineFrom(line && { ...line, id: undefined }, answeredAt, answeredAt - askedAt);
}

const reloadMs = 2_000;

/** The timeline of the turn being read, reloaded every two seconds and dropped at every new turn. */
function useLiveTimeline(session: string) {
  const at = useSpeech(({ now }) => (now?.live ? now.turn?.at : undefined));
  const id = useSpeech(({ now }) => now?.turn?.id);
  const [timeline, setTimeline] = useState<SentenceTimeline | null>(null);

  useEffect(() => {
    if (!session || at === undefined) return;
    const load = (signal: AbortSignal) =>
      fetchLiveTimeline(session, { id, at }, signal).then(
        (loaded) => signal.aborted || setTimeline(loaded),
        () => undefined,
      );
    const poller = startPoller(load, () => reloadMs);
    return () => {
      poller.stop();
      setTimeline(null);
    };
  }, [session, id, at]);
  return timeline;
}

/** The sentence being spoken, by the server's reading clock; empty while that is not known. */
export function useSentenceTracker(session: string): string {
  const timeline = useLiveTimeline(session);
  const paused = useSpeech(({ now }) => now?.paused === true);
  const askedAt = useSpeech(({ nowAskedAt }) => nowAskedAt);
  const { skew } = useElapsedSkew(session, timeline);
  const pressed = usePausePress(timeline);
  // Another device may have paused it, too.
  const clock = pressed && delayTimeline(setTimelinePaused(pressed, paused, askedAt || pressed.anchorMs), skew);
  usePublishedTimeline(session, clock);
  const spoken = useSpokenSentence(session);
  return clock?.sentences[spoken] ?? '';
}
