import type { SpeechNow } from '~/core/api/speech/speech';
import type { SpeechState } from '~/core/speech/speechState';

const echoMs = 1_000;

/** Whether the microphone may pick up what is read aloud, or was until just now. */
export const isAudible = ({ now, finished }: Pick<SpeechState, 'now' | 'finished'>): boolean =>
  Boolean(now?.live && !now.paused) || (finished !== null && Date.now() - finished.endedAt < echoMs);

/** Whether a thread's reply is being read. */
export const isSpeechHere = (now: SpeechNow | null, session: string | undefined): boolean =>
  Boolean(now?.live) && now?.session === session;

/** The same, but a reading that names no thread counts too. */
export const isForPage = (now: SpeechNow | null, session: string): boolean =>
  isSpeechHere(now, session) || isSpeechHere(now, '');

/** Whether a thread's reply is being read or waits its turn. */
export const isSpeechBusy = (now: SpeechNow | null, session: string | undefined): boolean =>
  isSpeechHere(now, session) || Boolean(now?.queued.some((waiting) => waiting.session === session));
