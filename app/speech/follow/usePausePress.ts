import { useState } from 'react';
import type { SpeechState } from '~/core/speech/speechState';
import { type SentenceTimeline, setTimelinePaused } from '~/core/thread/spoken/sentenceTimeline';
import { useStore } from '~/lib/store';
import { browserVoice, waitsHereSince } from '~/speech/output/browserVoice';
import { useSpeech } from '~/speech/store/useSpeech';

/**
 * Applies a press of pause or resume at once, and until the server sends the next clock. `isHere` tells whether the
 * clock's thread is the one being read.
 */
export function usePausePress(clock: SentenceTimeline | null, isHere = true): SentenceTimeline | null {
  const press = useSpeech(({ pausePress }) => (isHere ? pausePress : null));
  const paused = useSpeech(({ now }) => (isHere ? now?.paused : undefined));
  const [kept, setKept] = useState<{ press: NonNullable<SpeechState['pausePress']>; clock: typeof clock }>();
  const server = useSpeech(({ now }) => (isHere && now?.live ? now.server : undefined));
  const waitsSince = useStore(browserVoice, () => (server ? waitsHereSince(server) : 0));
  if (press && (kept?.press !== press || kept.clock !== clock)) setKept({ press, clock });
  // A press that the player contradicts has failed, or was overruled on another device.
  const applies = kept?.clock === clock && (paused ?? kept.press.paused) === kept.press.paused;
  if (clock && waitsSince) return setTimelinePaused(clock, true, waitsSince);
  return clock && kept && applies ? setTimelinePaused(clock, kept.press.paused, kept.press.at) : clock;
}
