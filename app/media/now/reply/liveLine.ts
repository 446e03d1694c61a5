import * as v from 'valibot';
import { fetchConversationLog } from '~/core/thread/log';
import { liveRecord } from '~/core/thread/messageTypes';
import { type SentenceTimeline, type SpokenTurn, timelineFrom } from '~/core/thread/spoken/sentenceTimeline';
import { flag, id, list, maybe } from '~/lib/data/fields';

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
export async function fetchLiveTimeline(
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
