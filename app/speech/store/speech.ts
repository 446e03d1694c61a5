import { fetchSpeechNow, sendSpeechCommand } from '~/core/api/speech/speech';
import { speechCommands } from '~/core/api/speech/speechCommands';
import { isScreenDark } from '~/core/native/screen';
import { speechStatus } from '~/core/native/speech/speech';
import { isSameServer } from '~/core/net/routing/byServer';
import { knownMove } from '~/core/net/routing/moved';
import { setSpeechServer, speechServer } from '~/core/net/routing/pinnedServers';
import { rememberThreadServer, serverOf } from '~/core/net/routing/threadServers';
import { noticesFromSpeechNow } from '~/core/notices/raise';
import { isOtherServerInUse, isPaired, serverInUse, serversInUse } from '~/core/servers/pairings';
import { currentServerBase } from '~/core/servers/serverBase';
import { lastTouchAt } from '~/core/sessions/seen/seen';
import { lastLine } from '~/core/speech/readAloud';
import {
  type FinishedReply,
  finishedReplySchema,
  type SpeechRecord,
  type SpeechState,
  speechState,
} from '~/core/speech/speechState';
import { translate } from '~/i18n/runtime';
import { toError } from '~/lib/async/toError';
import type { Id } from '~/lib/data/fields';
import { createStore, storedStore } from '~/lib/store';
import { systemClock } from '~/lib/time';
import { lastVoiceSentAt } from '~/shell/start/screen/voiceContext';
import { askVoice, browserVoice, isPausedHere, pauseHere, readingServer } from '~/speech/output/browserVoice';
import { onReadingHere } from '~/speech/output/readsHere';
import { SpeechStore } from './SpeechStore';
import { errorPlaces } from './shownErrors';

/** A server may need this long until its record shows a reading that the user has asked for. */
const longestStartMs = 10_000;

/** When the user last chose whose speech to follow. */
let chosenAt = 0;

const hasServer = () => isPaired() && currentServerBase() !== '';

const followedServer = () => speechServer() ?? currentServerBase();

function choose(server: string): void {
  chosenAt = Date.now();
  setSpeechServer(server);
}

/** Whether the followed server reads something, or is about to. */
function isReading(): boolean {
  const { now } = speech.state.get();
  return (now?.live && isSameServer(now.server, followedServer())) || Date.now() - chosenAt < longestStartMs;
}

async function fetchNow(signal: AbortSignal): Promise<SpeechRecord | null> {
  if (!hasServer()) return null;
  if (serversInUse().length > 1) {
    // The phone, or a browser that speaks, knows whose reply it reads. After it, the current server is followed again.
    const phone = await speechStatus();
    if (signal.aborted) return null;
    if (phone?.owner) setSpeechServer(phone.owner);
    else if (!isReading()) setSpeechServer(readingServer());
  }
  const server = followedServer();
  const record = await fetchSpeechNow(server, signal);
  // It may have moved meanwhile.
  return { ...record, server: knownMove(server) ?? server };
}

/** Keeps threads reachable from the player, even if no list has shown yet which server holds them. */
function rememberThreads({ server, session, queued, up_next }: SpeechRecord): void {
  if (!serverInUse(server)) return;
  for (const thread of [{ session }, ...queued, ...up_next]) {
    if (thread.session) rememberThreadServer(thread.session, server);
  }
}

const storedReply = storedStore<FinishedReply | null>('mivora.speech.kept', finishedReplySchema, null);

/** The reply that ended last, unless its server is no longer paired. */
function keptReply(): FinishedReply | null {
  const reply = storedReply.get();
  const current = currentServerBase();
  const server = (reply?.server && knownMove(reply.server)) || reply?.server || current;
  const isKnown = isSameServer(server, current) || isOtherServerInUse(server);
  return reply && isKnown ? { ...reply, server } : null;
}

/** The server of the reply at which the player stands. */
export const replyServer = ({ now, finished }: Pick<SpeechState, 'now' | 'finished'>): string =>
  (now?.live ? now : (finished ?? now))?.server ?? followedServer();

/** The server of a thread's reply: of the one that the player shows, if any. */
function serverOfThread(session: string): string {
  const { now, finished, kept } = speech.state.get();
  return [now, finished, kept].find((reply) => reply?.session === session)?.server ?? serverOf(session);
}

/** Where the page shows why something about the speech has failed. */
export const speechErrors = errorPlaces();

/** Call it when the user begins a change that is about the speech. Pass a failure to what it returns. */
export function beginSpeechChange(tried: string): (error: unknown) => undefined {
  const report = speechErrors.begin(tried);
  return (error) => {
    speech.fail(error);
    report.failed(toError(error));
  };
}

/** The page's speech store. Components read it with `useSpeech`; other code uses `speech.state` and the methods. */
export const speech = new SpeechStore({
  state: speechState,
  clock: systemClock,
  fetchNow,
  async send(action, arg, { server: named, ...fields } = {}) {
    const shown = fields.session ? serverOfThread(fields.session) : replyServer(speech.state.get());
    const server = named ?? shown;
    const report = speechCommands[action].isKnob ? speechErrors.begin(translate('speech.controls')) : undefined;
    choose(server);
    try {
      const answer = await sendSpeechCommand(action, arg, fields, server);
      if (!speechCommands[action].isQuiet) askVoice(server);
      return answer;
    } catch (error) {
      chosenAt = 0;
      report?.failed(toError(error));
      throw error;
    }
  },
  kept: { get: keptReply, set: storedReply.set },
  onRecord(record) {
    rememberThreads(record);
    noticesFromSpeechNow(record.server, record);
  },
  onSpeedCommand: announceSpeedChange,
  isPausedHere,
  pauseHere(paused, server) {
    const { now } = speech.state.get();
    // What sounds here is meant, also while the record doesn't show it yet.
    const shown = now?.live ? now.server : (readingServer() ?? replyServer(speech.state.get()));
    return pauseHere(paused, server ?? shown);
  },
  isScreenDark,
  lastTouchAt,
  lastLine(except) {
    const last = lastLine(except);
    return last && { ...last, isAnswered: lastVoiceSentAt() > last.began };
  },
});

/** Shows what a server is reading: it has begun, or the user has just asked for it. */
export function followSpeech(server: string): void {
  choose(server);
  speech.refresh();
}

/** Replays that the servers have not answered yet. */
const replays = new Map<string, ReturnType<typeof speech.replayId>>();

/** Replays a reply on the server it came from: on another, its id names a different reply. Pressing twice asks once. */
export function replayOnServer(server: string, id: Id, sentence?: number) {
  const key = JSON.stringify([server, id, sentence]);
  const replay = replays.get(key) ?? speech.replayId(id, sentence, { server }).finally(() => replays.delete(key));
  replays.set(key, replay);
  return replay;
}

/** Follows the current server's speech. Returns a function that stops it. */
export function startSpeech(): () => void {
  const stops = [speech.start(), onReadingHere(speech.wake), browserVoice.subscribe(speech.followVoice)];
  return () => {
    // A reply that is being read goes on when another server becomes the current one.
    const { now } = speech.state.get();
    if (now?.live && !now.paused) choose(now.server);
    for (const stop of stops) stop();
  };
}

/** Sent on the window just before a speed command. */
export const speedChangedEvent = 'mivora:speed-changed';
/** Sent on the window when the speech bar shows or hides. */
const speechBarEvent = 'mivora:speech-bar';

export function announceSpeedChange(): void {
  globalThis.dispatchEvent?.(new Event(speedChangedEvent));
}

/** Whether the speech bar is on screen. Change it with `setSpeechBarShown`. */
export const speechBarShown = createStore(false);

export const isSpeechBarShown = () => speechBarShown.get();

export function setSpeechBarShown(shown: boolean): void {
  if (shown === isSpeechBarShown()) return;
  speechBarShown.set(shown);
  globalThis.dispatchEvent?.(new Event(speechBarEvent));
}
