import { fetchSpeechNow, sendSpeechCommand, sendUpNextAction } from '~/core/api/speech/speech';
import { speechState } from '~/core/speech/speechState';
import { beginChange } from '~/lib/async/lateFailure';
import { toError } from '~/lib/async/toError';

/** Reads a waiting thread now. What it breaks off stays unheard, and can be resumed. */
export function hearNow(session: string, title: string): void {
  const report = beginChange(() => false, title);
  sendUpNextAction(session, 'play', speechState.get().now?.server).catch((error) => report(toError(error)));
}

/** Stops reading a thread, unless its server has gone on to another one by itself. */
export async function stopReading(session: string): Promise<void> {
  const server = speechState.get().now?.server;
  if (!server) return;
  const now = await fetchSpeechNow(server, new AbortController().signal);
  if (now.live && now.session === session) await sendSpeechCommand('stop', undefined, {}, server);
}
