import * as v from 'valibot';
import { isSameServer } from '~/core/net/routing/byServer';
import { knownMove } from '~/core/net/routing/moved';
import { currentServerBase } from '~/core/pairing/serverBase';
import { storedFlag, storedStore, textCodec } from '~/lib/store';
import type { WebSpeakerDeps } from './WebSpeaker';

/** Whether replies are played in this browser instead of on the phone. */
export const speakHere = storedFlag('mivora.webSpeakHere');

/** Whether one of this browser's tabs reads a reply aloud now. */
export const browserReads = storedFlag('mivora.webSpeaking');

/** Whether the reply that this browser reads stands still: it is paused, or its sound doesn't come. */
export const browserWaits = storedFlag('mivora.webSpeechWaits');

/** The last press of pause or resume, for the tab that reads aloud. */
export const pressedPause = storedStore('mivora.webSpeechPause', v.object({ paused: v.boolean(), at: v.number() }), {
  paused: false,
  at: 0,
});

/** The number of the last speech frame that this browser has applied of the server that has its voice. */
const lastFrame = storedStore('mivora.webSpeechSeq', v.number(), 0);
/** The server whose reply it reads, or has read last. */
const voiceOf = storedStore('mivora.webSpeechSeqServer', v.string(), '', textCodec);

export const onVoiceChange = voiceOf.subscribe;

/** Whether a server may speak in this browser before the others. */
export const hasVoice = (server: string) => isSameServer(voiceOf.get() || currentServerBase(), server);

export function giveVoice(server: string): void {
  if (!hasVoice(server)) lastFrame.set(0);
  voiceOf.set(server);
}

/** The user wants to hear a server now, whatever another one reads in this browser. */
export function askVoice(server: string): void {
  if (speakHere.get()) giveVoice(server);
}

/** Whether this browser's voice stands still in a server's reply; undefined while it reads none of that server. */
export function isPausedHere(server: string): boolean | undefined {
  if (!speakHere.get() || !hasVoice(server)) return undefined;
  return browserWaits.get() || (browserReads.get() ? false : undefined);
}

/** Pauses this browser's voice or lets it go on. Returns false if it reads no reply of that server. */
export function pauseHere(paused: boolean, server: string): boolean {
  if (isPausedHere(server) === undefined) return false;
  pressedPause.set({ paused, at: Date.now() });
  return true;
}

/** The server whose reply this browser reads now. */
export function readingServer(): string | null {
  const server = voiceOf.get();
  return speakHere.get() && browserReads.get() && server ? (knownMove(server) ?? server) : null;
}

/**
 * The number of the last frame that a server's speaker has applied. A reload keeps only that of the server with the voice:
 * any other one is asked for all of its frames.
 */
export function lastFrameOf(server: string): WebSpeakerDeps['seq'] {
  let last = hasVoice(server) ? lastFrame.get() : 0;
  return {
    get: () => last,
    set(number) {
      last = number;
      if (hasVoice(server)) lastFrame.set(number);
    },
  };
}
