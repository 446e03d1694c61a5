import type { SpeechNow } from '~/core/api/speech/speech';
import { useStore } from '~/lib/store';
import { speech } from './speech';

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
