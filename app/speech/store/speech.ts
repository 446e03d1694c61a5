import { fetchSpeechNow, type SpeechNow, sendSpeechCommand } from '~/core/api/speech/speech';
import { fetchSpeedReset } from '~/core/api/speech/speechSettings';
import { onSpeechSounding, speechStatus } from '~/core/native/speech/speech';
import { setSpeechServer } from '~/core/net/routing/pinnedServers';
import { noticesFromSpeechNow } from '~/core/notices/raise';
import { isPaired, serversInUse } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { spokenNow } from '~/core/speech/spokenNow';
import type { Id } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { SpeechStore } from './SpeechStore';
import { announceSpeedChange } from './speechEvents';
import { type FinishedReply, finishedReplySchema } from './speechState';

const hasServer = () => isPaired() && currentServerBase() !== '';

async function fetchNow(signal: AbortSignal): Promise<SpeechNow | null> {
  if (!hasServer()) return null;
  // With several servers, the phone knows whose reply it is speaking.
  if (serversInUse().length > 1) setSpeechServer((await speechStatus())?.owner ?? null);
  return fetchSpeechNow(signal);
}

/** The page's speech store. Components read it with `useSpeech`; other code uses `speech.state` and the methods. */
export const speech = new SpeechStore({
  clock: systemClock,
  fetchNow,
  send: (action, arg, fields) => sendSpeechCommand(action, arg, { ...fields }),
  kept: storedStore<FinishedReply | null>('mivora.speech.kept', finishedReplySchema, null),
  onRecord: noticesFromSpeechNow,
  onSpeedCommand: announceSpeedChange,
});

/** Replays a reply on the server it came from (null for the current one): on another, its id names a different reply. */
export function replayOnServer(server: string | null, id: Id, sentence?: number) {
  setSpeechServer(server);
  return speech.replayId(id, sentence);
}

/** Follows the current server's speech. Returns a function that stops it. */
export function startSpeech(): () => void {
  // The step size is only needed to predict a speed; without it the next poll corrects the guess.
  if (hasServer()) fetchSpeedReset().catch(() => {});
  const stops = [
    speech.start(),
    onSpeechSounding(speech.wake),
    speech.state.subscribe(() => spokenNow.set(speech.state.get().now)),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
