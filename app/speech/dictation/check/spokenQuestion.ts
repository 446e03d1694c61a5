import { waitOn } from '~/lib/time';
import { isEcho } from '~/speech/answers/echo';
import type { DictationDeps } from '~/speech/dictation/controller/deps';
import type { Step } from '~/speech/steps/Step';

const lookEveryMs = 250;
const quietAfterMs = 1_000;
const mustBeginMs = 6_000;
const longestWaitMs = 60_000;
const answerWithinMs = 12_000;

const assumedSpeakingMs = (question: string) => Math.min(1_500 + 70 * question.length, 8_000);

/** Waits until the server's question has been read aloud, so that the microphone does not pick it up. */
export async function waitForSpokenQuestion(deps: DictationDeps, question: string, step: Step): Promise<void> {
  const { clock } = deps;
  const startedAt = clock.now();
  let hasSpoken = false;
  let quietSince: number | undefined;
  while (true) {
    const speech = await step.until(deps.speechStatus());
    const now = clock.now();
    const waited = now - startedAt;
    if (!speech?.enabled || !speech.running) {
      return step.until(waitOn(clock, Math.max(0, assumedSpeakingMs(question) - waited)));
    }
    hasSpoken ||= speech.playing;
    quietSince = speech.playing ? undefined : (quietSince ?? now);
    const isOver = hasSpoken ? now - (quietSince ?? now) >= quietAfterMs : waited >= mustBeginMs;
    if (isOver || waited >= longestWaitMs) return;
    await step.until(deps.settleSpeech(lookEveryMs));
  }
}

export type SpokenAnswer = { words: string; confidence?: number } | 'failed' | 'none';

/** Listens for the answer to a question that was just read aloud. The end of the step closes the microphone. */
export async function hearAnswer(deps: DictationDeps, question: string, step: Step): Promise<SpokenAnswer> {
  const { clock, listener, runSongCommand } = deps;
  const startedAt = clock.now();
  for (let chime = true; clock.now() - startedAt < answerWithinMs; chime = false) {
    const passAt = clock.now();
    const isClosed = step.onEnd(() => listener.cancel());
    const { text, error, confidence } = await step.until(listener.listen({ chime }));
    isClosed();
    if (error && error !== 'cancelled') return 'failed';
    const words = text.trim();
    if (words && !isEcho(words, [question]) && !runSongCommand(words)) return { words, confidence };
    // A listener that gives up at once must not be asked in a tight loop.
    await step.until(waitOn(clock, Math.max(0, passAt + lookEveryMs - clock.now())));
  }
  return 'none';
}
