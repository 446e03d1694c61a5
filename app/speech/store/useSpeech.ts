import { use } from 'react';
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
