import { nextQuestionPart } from '~/speech/answers/spokenAnswers';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { speechPollMs } from '~/speech/handsFree/SpeechWatch';
import type { Step } from '~/speech/steps/Step';
import type { AnsweredPart, Next, TurnAtStart } from './next';
import { ReplyWait, type Scene } from './ReplyWait';

function sceneOf({ deps, inputs, question }: LoopContext): Scene {
  const newestReply = inputs.replies()[0] ?? '';
  return { ...inputs, now: deps.clock.now(), questionKey: question?.key ?? '', newestReply };
}

/** Keeps the microphone closed until the agent has answered and its answer has been read aloud. */
export async function waitForReply(
  loop: LoopContext,
  step: Step,
  { turn, answered }: { turn: TurnAtStart; answered?: AnsweredPart },
): Promise<Next> {
  const openPart = () => (answered && loop.question?.key === answered.key ? nextQuestionPart(answered.key) : -1);
  const wait = new ReplyWait(turn, sceneOf(loop));
  step.onEnd(loop.onInputs(() => wait.noteTurn(sceneOf(loop))));
  while (true) {
    loop.show({ phase: wait.phase });
    // The pause comes first, so that a question that was just answered has time to go.
    await step.until(loop.deps.settleSpeech(speechPollMs));
    const look = await step.until(loop.speech.look());
    const decision = wait.decide(sceneOf(loop), look);
    if (wait.speaking) loop.speech.notePlaying();
    if (openPart() >= 0 && !wait.speaking) {
      // It asks the same again, because the answer did not arrive.
      if (openPart() === answered?.part) {
        loop.notify('notSent');
        loop.deps.listener.playCue('end');
      }
      return { to: 'listen' };
    }
    if (decision !== 'wait') return { to: 'listen', interlude: decision === 'interlude' };
  }
}

/** The first step: listens at once, unless the agent is still working or being read aloud. */
export async function begin(loop: LoopContext, step: Step): Promise<Next> {
  if (loop.inputs.isRunning && loop.inputs.working && !loop.question) return { to: 'wait', turn: 'running' };
  const { onPhone, playing } = await step.until(loop.speech.look());
  if (!(onPhone && playing) && !loop.inputs.speechBusy) return { to: 'listen' };
  return { to: 'wait', turn: loop.question ? 'running' : 'done' };
}
