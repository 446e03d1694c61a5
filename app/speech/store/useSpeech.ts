import { use } from 'react';
import type { SpeechNow } from '~/core/api/speech/speech';
import type { SpeechState } from '~/core/speech/speechState';
import { useStore } from '~/lib/store';
import { InSpeechProvider } from './SpeechProvider';
import type { SpeechStore } from './SpeechStore';
import { speech } from './speech';

/** What a screen can do with the speech. The functions never change. */
export type SpeechActions = Omit<SpeechStore, 'state' | 'start' | 'wake'>;

/** Reads part of the speech state and redraws only when that part changes. Pick a field; don't build an object. */
export function useSpeech<T>(pick: (state: SpeechState) => T): T {
  if (!use(InSpeechProvider)) throw new Error('useSpeech outside SpeechProvider');
  return useStore(speech.state, pick);
}

export function useSpeechActions(): SpeechActions {
  if (!use(InSpeechProvider)) throw new Error('useSpeechActions outside SpeechProvider');
  return speech;
}

export type PlayingState = 'speaking' | 'paused' | 'queued';

/** What the speech player is doing with a thread; null when nothing. */
export function playingState(now: SpeechNow | null, session: string | null | undefined): PlayingState | null {
  if (!now || !session) return null;
  if (now.live && now.session === session) return now.paused ? 'paused' : 'speaking';
  if (now.queued.some((entry) => entry.session === session)) return 'queued';
  return now.left_paused.includes(session) ? 'paused' : null;
}

/** How many threads wait behind a paused reply. */
export const heldCount = (now: SpeechNow | null) => (now?.live && now.paused ? now.up_next.length : 0);

export const usePlayingState = (session: string | null | undefined) =>
  useStore(speech.state, ({ now }) => playingState(now, session));

export const useHeldCount = () => useStore(speech.state, ({ now }) => heldCount(now));
