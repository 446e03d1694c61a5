import * as v from 'valibot';
import { isSameServer } from '~/core/net/routing/byServer';
import { knownMove } from '~/core/net/routing/moved';
import { currentServerBase } from '~/core/servers/serverBase';
import { number, text } from '~/lib/data/fields';
import { storedFlag, storedStore } from '~/lib/store';
import type { WebSpeakerDeps } from './WebSpeaker';

/** Whether replies are played in this browser instead of on the phone. */
export const speakHere = storedFlag('mivora.webSpeakHere');

const silent = { server: '', state: 'silent' as const, waitsSince: 0, pressed: { paused: false, at: 0 } };

/** What this browser's voice does. One tab speaks, and all follow. */
export const browserVoice = storedStore(
  'mivora.webVoice',
  v.object({
    /** The server whose reply it reads, or has read last. */
    server: text,
    state: v.fallback(v.picklist(['reads', 'paused', 'silent']), 'silent'),
    /** Since when it waits for a sound, in ms; 0 while it doesn't. */
    waitsSince: number,
    /** The last press of pause or resume, for the tab that speaks. */
    pressed: v.fallback(v.object({ paused: v.boolean(), at: v.number() }), silent.pressed),
  }),
  silent,
);

/** The number of the last speech frame that this browser has applied of the server that has its voice. */
const lastFrame = storedStore('mivora.webSpeechSeq', v.number(), 0);

/** Whether a server may speak in this browser before the others. */
export const hasVoice = (server: string) => isSameServer(browserVoice.get().server || currentServerBase(), server);

export function giveVoice(server: string): void {
  if (!hasVoice(server)) lastFrame.set(0);
  browserVoice.set((voice) => (voice.server === server ? voice : { ...voice, server }));
}

/** The user wants to hear a server now, whatever another one reads in this browser. */
export function askVoice(server: string): void {
  if (speakHere.get()) giveVoice(server);
}

/** What this browser's voice does with a server's reply. */
const stateOf = (server: string) => (speakHere.get() && hasVoice(server) ? browserVoice.get().state : 'silent');

/** Whether this browser's voice stands still in a server's reply; undefined while it reads none of that server. */
export function isPausedHere(server: string): boolean | undefined {
  const state = stateOf(server);
  return state === 'silent' ? undefined : state === 'paused';
}

/** Since when this browser's voice waits for a sound of a server's reply, in ms; 0 while it doesn't. */
export const waitsHereSince = (server: string): number =>
  stateOf(server) === 'reads' ? browserVoice.get().waitsSince : 0;

/** Pauses this browser's voice or lets it go on. Returns false if it reads no reply of that server. */
export function pauseHere(paused: boolean, server: string): boolean {
  if (stateOf(server) === 'silent') return false;
  browserVoice.set((voice) => ({ ...voice, pressed: { paused, at: Date.now() } }));
  return true;
}

/** The server whose reply this browser reads now. */
export function readingServer(): string | null {
  const { server } = browserVoice.get();
  return server && stateOf(server) === 'reads' ? (knownMove(server) ?? server) : null;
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
