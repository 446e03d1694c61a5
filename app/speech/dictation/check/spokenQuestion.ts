import { waitOn } from '~/lib/time';
import { isEcho } from '~/speech/answers/echo';
import type { DictationDeps } from '~/speech/dictation/controller/deps';

const lookEveryMs = 250;
const quietAfterMs = 1_000;
const mustBeginMs = 6_000;
const longestWaitMs = 60_000;
const answerWithinMs = 12_000;

const assumedSpeakingMs = (question: string) => Math.min(1_500 + 70 * question.length, 8_000);

/** Waits until the server's question has been read aloud, so that the microphone does not pick it up. */
export async function waitForSpokenQuestion(deps: DictationDeps, question: string, signal: AbortSignal): Promise<void> {
  const { clock } = deps;
  const startedAt = clock.now();
  let hasSpoken = false;
  let quietSince: number | undefined;
  while (!signal.aborted) {
    const speech = await deps.speechStatus();
    const now = clock.now();
    const waited = now - startedAt;
    if (!speech?.enabled || !speech.running) return waitOn(clock, Math.max(0, assumedSpeakingMs(question) - waited));
    hasSpoken ||= speech.playing;
    quietSince = speech.playing ? undefined : (quietSince ?? now);
    const isOver = hasSpoken ? now - (quietSince ?? now) >= quietAfterMs : waited >= mustBeginMs;
    if (isOver || waited >= longestWaitMs) return;
    await deps.settleSpeech(lookEveryMs);
  }
}

export type SpokenAnswer = { words: string; confidence?: number } | 'failed' | 'none';

/** Listens for the answer to a question that was just read aloud. An abort closes the microphone. */
export async function hearAnswer(deps: DictationDeps, question: string, signal: AbortSignal): Promise<SpokenAnswer> {
  const { clock, listener } = deps;
  const startedAt = clock.now();
  const cancel = () => listener.cancel();
  for (let chime = true; !signal.aborted && clock.now() - startedAt < answerWithinMs; chime = false) {
    const passAt = clock.now();
    signal.addEventListener('abort', cancel);
    const { text, error, confidence } = await listener.listen({ chime });
    signal.removeEventListener('abort', cancel);
    if (error && error !== 'cancelled') return 'failed';
    const words = text.trim();
    if (words && !isEcho(words, [question])) return { words, confidence };
    // A listener that gives up at once must not be asked in a tight loop.
    await waitOn(clock, Math.max(0, passAt + lookEveryMs - clock.now()));
  }
  return 'none';
}
