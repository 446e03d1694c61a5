import type { SpeechNow } from '~/core/api/speech/speech';
import { useSpeech } from '~/speech/store/useSpeech';

const replyKey = (now: SpeechNow | null) =>
  now?.live && !now.thinking ? `${now.session}|${now.turn?.at ?? now.title}` : '';

/** Identifies the reply that is being read aloud; empty when none is. */
export const useReadingReplyKey = () => useSpeech(({ now }) => replyKey(now));
