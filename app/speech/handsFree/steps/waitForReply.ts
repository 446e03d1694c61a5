import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { speechPollMs } from '~/speech/handsFree/SpeechWatch';
import { ReplyWait, type Scene } from './ReplyWait';
import type { Next, Step, TurnAtStart } from './Step';

function sceneOf({ deps, inputs, question }: LoopContext): Scene {
  const newestReply = inputs.replies()[0] ?? '';
  return { ...inputs, now: deps.clock.now(), questionKey: question?.key ?? '', newestReply };
}

/** Keeps the microphone closed until the agent has answered and its answer has been read aloud. */
export async function waitForReply(loop: LoopContext, step: Step, turn: TurnAtStart): Promise<Next> {
  const wait = new ReplyWait(turn, sceneOf(loop));
  step.onEnd(loop.onInputs(() => wait.noteTurn(sceneOf(loop))));
  while (true) {
    loop.show({ phase: wait.phase });
    // The pause comes first, so that a question that was just answered has time to go.
    await step.until(loop.deps.settleSpeech(speechPollMs));
    const look = await step.until(loop.speech.look());
    const decision = wait.decide(sceneOf(loop), look);
    if (wait.speaking) loop.speech.notePlaying();
    if (decision !== 'wait') return { to: 'listen', interlude: decision === 'interlude' };
  }
}

/** The first step: listens at once, unless the agent is still working or being read aloud. */
export async function begin(loop: LoopContext, step: Step): Promise<Next> {
  if (loop.inputs.isRunning && loop.inputs.working && !loop.question) return { to: 'wait', turn: 'running' };
  const { onPhone, playing } = await step.until(loop.speech.look());
  const phoneSounds = onPhone && playing;
  if (loop.question) return phoneSounds || loop.inputs.speechBusy ? { to: 'wait', turn: 'running' } : { to: 'listen' };
  return phoneSounds ? { to: 'wait', turn: 'done' } : { to: 'listen' };
}
