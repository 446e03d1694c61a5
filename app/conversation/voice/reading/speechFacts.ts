import type { SpeechNow } from '~/core/api/speech/speech';

/** Whether a thread's reply is being read. */
export const isSpeechHere = (now: SpeechNow | null, session: string | undefined): boolean =>
  Boolean(now?.live) && now?.session === session;

/** Whether a reply is being read that a thread's page shows. One that names no thread counts, too. */
export const isForPage = (now: SpeechNow | null, session: string): boolean =>
  isSpeechHere(now, session) || isSpeechHere(now, '');

/** Whether a thread's reply is being read or waits its turn. */
export const isSpeechBusy = (now: SpeechNow | null, session: string | undefined): boolean =>
  isSpeechHere(now, session) || Boolean(now?.queued.some((waiting) => waiting.session === session));
