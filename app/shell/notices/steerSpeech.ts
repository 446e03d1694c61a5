import { fetchSpeechNow, sendSpeechCommand, sendUpNextAction } from '~/core/api/speech/speech';
import { speechState } from '~/core/speech/speechState';
import { beginChange } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';

/** The threads that servers were asked to read, until a moment after their answer. */
const asked = new Set<string>();
const pressedTwiceMs = 500;

/** Reads a waiting thread now. What it breaks off stays unheard, and can be resumed. Pressing twice asks once. */
export function hearNow(session: string, title: string): void {
  if (asked.has(session)) return;
  asked.add(session);
  const report = beginChange(() => false, title);
  sendUpNextAction(session, 'play', speechState.get().now?.server)
    .catch((error) => report.failed(toError(error)))
    .finally(() => setTimeout(() => asked.delete(session), pressedTwiceMs));
}

/** Stops reading a thread, unless its server has gone on to another one by itself. */
export async function stopReading(session: string): Promise<void> {
  const server = speechState.get().now?.server;
  if (!server) return;
  const now = await fetchSpeechNow(server, new AbortController().signal);
  if (now.live && now.session === session) await sendSpeechCommand('stop', undefined, {}, server);
}
