import { errorText } from '~/core/model/apiError';
import type { ServerMessage } from '~/core/model/messageTypes';
import { followCompanion } from '~/core/phone/companion/bridges';
import { oneAtATime } from '~/lib/async/oneAtATime';
import { phoneRoomOf } from './roomIds';
import { emptyLog, phoneRoomLog } from './roomLog';

/** Sends events of one kind. What is sent together is read together, so the page renders it once. */
type Emit = (event: string, ...data: unknown[]) => void;

/**
 * A server-style event stream produced by the page. `start` begins emitting and returns a cleanup function, which runs
 * on abort, when the reader cancels, or when `start` ends the stream.
 */
function localEventStream(start: (emit: Emit, end: () => void) => () => void, signal?: AbortSignal | null): Response {
  const encoder = new TextEncoder();
  const ended = new AbortController();
  const body = new ReadableStream<Uint8Array>({
    start(controller) {
      const end = () => {
        if (ended.signal.aborted) return;
        ended.abort();
        controller.close();
      };
      const emit: Emit = (event, ...data) => {
        if (ended.signal.aborted) return;
        const frames = data.map((one) => `event: ${event}\ndata: ${JSON.stringify(one)}\n\n`);
        controller.enqueue(encoder.encode(frames.join('')));
      };
      ended.signal.addEventListener('abort', start(emit, end));
      if (signal?.aborted) end();
      else signal?.addEventListener('abort', end);
    },
    cancel: () => ended.abort(),
  });
  return new Response(body, { headers: { 'Content-Type': 'text/event-stream' } });
}

const pingMs = 30_000;

const atRest = { state: 'waiting', live: false, pane: null, resumable: false };

/** Streams a phone chat in the format of a server's thread stream. */
export const phoneRoomStream = (session: string, signal?: AbortSignal | null): Response =>
  localEventStream((emit, end) => {
    const room = phoneRoomOf(session);
    const stopped = new AbortController();
    const told = new Map<string, string>();

    /** Whether a message is new or changed since it was last emitted. Also records it as emitted. */
    const isNews = (message: ServerMessage) => {
      const text = JSON.stringify(message);
      return told.get(message.id) !== text && Boolean(told.set(message.id, text));
    };

    /** The newest messages, from the first one that was told before: after a dead spot, many arrive at once. */
    async function readNews(): Promise<ServerMessage[]> {
      const news: ServerMessage[] = [];
      for (let before = ''; !stopped.signal.aborted; before = news[0]?.id ?? '') {
        const { messages, older } = await phoneRoomLog(session, before);
        news.unshift(...messages);
        if (!older || !messages.length || messages.some(({ id }) => told.has(id))) break;
      }
      return news.slice(
        Math.max(
          0,
          news.findIndex(({ id }) => told.has(id)),
        ),
      );
    }

    const refresh = oneAtATime(async () => {
      const news = (await readNews().catch(() => [])).flatMap((message) => {
        const op = told.has(message.id) ? 'replace' : 'append';
        return isNews(message) ? { op, message } : [];
      });
      if (news.length) emit('message', ...news);
    });

    async function follow(): Promise<void> {
      const log = await phoneRoomLog(session);
      log.messages.forEach(isNews);
      emit('snapshot', { ...log, ...atRest });
      await followCompanion(({ room_id: of }) => {
        if (of === room) void refresh();
      }, stopped.signal);
      // Catch up on what arrived before the subscription started.
      await refresh();
    }

    follow().catch((error) => {
      emit('error', { error: errorText(error) });
      // The reader then polls until the companion has started.
      end();
    });
    const ping = setInterval(() => emit('ping', {}), pingMs);
    return () => {
      stopped.abort();
      clearInterval(ping);
    };
  }, signal);

/** The stream of a chat whose messages are neither on this phone nor on the server. */
export const emptyRoomStream = (session: string, signal?: AbortSignal | null): Response =>
  localEventStream((emit) => {
    emit('snapshot', { ...emptyLog(session), ...atRest });
    return () => {};
  }, signal);
