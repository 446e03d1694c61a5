import { createParser } from 'eventsource-parser';
import * as v from 'valibot';
import { refusal } from '~/core/model/apiError';
import { isBridgedSession } from '~/core/model/ids';
import { encoded, withQuery } from '~/core/net/call';
import { serversInUse } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { validEntries } from '~/lib/data/fields';
import { readAnswer, routedFetch } from './request';
import { applyServerMoved } from './routing/moved';
import { homeServer, lacksThread, rememberThreadServer, setThreadServer, threadServer } from './routing/threadServers';

/** One server-sent event. */
export interface StreamFrame {
  event: string;
  data: string;
  /** The last event id seen, in this frame or an earlier one. */
  id: string;
}

interface StreamReader {
  /** Called for every chunk, before its frames: the stream is alive. */
  onBytes?: () => void;
  onFrame: (frame: StreamFrame) => void;
}

/** Reads an event stream to its end. An abort ends it without an error; a frame cut off at the end is dropped. */
export async function readEventStream(
  body: ReadableStream<Uint8Array>,
  { onBytes, onFrame }: StreamReader,
  signal?: AbortSignal,
): Promise<void> {
  let id = '';
  const parser = createParser({
    onEvent(frame) {
      id = frame.id ?? id;
      onFrame({ event: frame.event ?? 'message', data: frame.data, id });
    },
  });
  const reader = body.getReader();
  const decoder = new TextDecoder();
  const cancel = () => void reader.cancel().catch(() => {});
  signal?.addEventListener('abort', cancel);
  if (signal?.aborted) cancel();
  try {
    for (;;) {
      const { done, value } = await reader.read();
      if (done || signal?.aborted) return;
      onBytes?.();
      parser.feed(decoder.decode(value, { stream: true }));
    }
  } catch (error) {
    if (!signal?.aborted) throw error;
  } finally {
    signal?.removeEventListener('abort', cancel);
  }
}

/** The data of a frame; nothing when it is not JSON. */
function frameData(frame: StreamFrame): unknown {
  try {
    return JSON.parse(frame.data);
  } catch {
    return undefined;
  }
}

const streamInit = (signal: AbortSignal): RequestInit => ({
  method: 'GET',
  cache: 'no-store',
  headers: { Accept: 'text/event-stream' },
  signal,
});

const isStream = (answer: Response): answer is Response & { body: ReadableStream<Uint8Array> } =>
  answer.ok && answer.body !== null && Boolean(answer.headers.get('Content-Type')?.includes('text/event-stream'));

const randomId = () => Array.from({ length: 10 }, () => Math.floor(Math.random() * 36).toString(36)).join('');

/** Identifies this page to servers, so they can attribute its streams to one client. */
export const streamClientId = randomId();

/** An event of a thread's stream. Its data is not validated yet. */
export interface ThreadStreamEvent {
  type: string;
  data: unknown;
}

interface ThreadStreamHandlers {
  /** Called when the stream opens, with the ms since it was requested. */
  onOpen?: (latency: number) => void;
  onBytes?: () => void;
  onEvent: (event: ThreadStreamEvent) => void;
}

/** If a thread's server doesn't know it, try the others and remember the first that streams it. */
async function openElsewhere(
  session: string,
  path: string,
  signal: AbortSignal,
  asked?: string,
): Promise<Response | undefined> {
  for (const { base } of serversInUse().filter(({ base }) => base !== asked)) {
    const answer = await routedFetch(path, streamInit(signal), base).catch(() => undefined);
    if (signal.aborted) return undefined;
    if (answer && isStream(answer)) {
      setThreadServer(session, base);
      return answer;
    }
  }
  return undefined;
}

/** Reads a thread's stream until it ends. The caller is responsible for reconnecting. */
export async function openThreadStream(
  session: string,
  { onOpen, onBytes, onEvent }: ThreadStreamHandlers,
  signal: AbortSignal,
  hold = false,
  client = '',
): Promise<void> {
  const since = Date.now();
  const path = withQuery(encoded`/threads/${session}/events`, { hold: hold && 1, client: client || false, after: 1 });
  const server = threadServer(session) ?? homeServer();
  let answer = await routedFetch(path, streamInit(signal));
  if (lacksThread(answer)) answer = (await openElsewhere(session, path, signal, server)) ?? answer;
  if (!isStream(answer)) throw refusal(answer, await readAnswer(answer, signal));
  if (server && !isBridgedSession(session)) rememberThreadServer(session, server);
  onOpen?.(Date.now() - since);
  const onFrame = (frame: StreamFrame) => {
    const data = frameData(frame);
    if (data !== undefined) onEvent({ type: frame.event, data });
  };
  await readEventStream(answer.body, { onBytes, onFrame }, signal);
}

interface SessionStreamHandlers {
  onOpen?: () => void;
  onBytes?: () => void;
  onData: (data: unknown) => void;
}

const serverMove = v.object({ base: v.string() });

/** Reads a stream of the server at `base`. If that server announces a move, the move is stored and the reading ends. */
function followServerMoves(
  base: string,
  body: ReadableStream<Uint8Array>,
  { onBytes, onFrame }: StreamReader,
  signal: AbortSignal,
): Promise<void> {
  const moved = new AbortController();
  const takeMove = async (frame: StreamFrame) => {
    const move = frameData(frame);
    if (v.is(serverMove, move) && (await applyServerMoved(base, move.base))) moved.abort();
  };
  const reader: StreamReader = {
    onBytes,
    onFrame: (frame) => (frame.event === 'server_moved' ? void takeMove(frame) : onFrame(frame)),
  };
  return readEventStream(body, reader, AbortSignal.any([signal, moved.signal]));
}

/** Reads one kind of event from a server (the current one by default) until the stream ends or the server moves. */
async function openSessionStream(
  query: string,
  event: string,
  { onOpen, onBytes, onData }: SessionStreamHandlers,
  signal: AbortSignal,
  server: string | null = null,
): Promise<void> {
  const base = server ?? currentServerBase();
  const answer = await routedFetch(`/sessions/events?${query}`, streamInit(signal), server);
  if (!isStream(answer)) throw refusal(answer);
  onOpen?.();
  const onFrame = (frame: StreamFrame) => {
    const data = frameData(frame);
    if (frame.event === event && data !== undefined) onData(data);
  };
  await followServerMoves(base, answer.body, { onBytes, onFrame }, signal);
}

/** Streams a server's speech for this page to play, starting after a given frame. */
export const openSpeechFramesStream = (
  server: string,
  after: number,
  { onOpen, onBytes, onFrame }: { onOpen?: () => void; onBytes?: () => void; onFrame: (data: unknown) => void },
  signal: AbortSignal,
) => {
  const handlers = { onOpen, onBytes, onData: onFrame };
  return openSessionStream(`speech=frames&speech_after=${after}`, 'speech', handlers, signal, server);
};

/** What another device shows. */
export const openFollowStream = ({ onFollow }: { onFollow: (data: unknown) => void }, signal: AbortSignal) =>
  openSessionStream('follow=1&ping=50', 'follow', { onData: onFollow }, signal);

const unheardReport = v.object({ unheard: validEntries(v.number()) });

/** How many replies of each thread were not heard yet. */
export const openUnheardStream = (onUnheard: (counts: Record<string, number>) => void, signal: AbortSignal) =>
  openSessionStream(
    'unheard=1&ping=50',
    'unheard',
    {
      onData(data) {
        const report = v.safeParse(unheardReport, data);
        if (report.success) onUnheard(report.output.unheard);
      },
    },
    signal,
  );
