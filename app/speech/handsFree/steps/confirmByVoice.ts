import { tidyChoice, yesNoAnswer } from '~/speech/answers/confirmations';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { settleMs, speechPollMs, speechWaitMs } from '~/speech/handsFree/SpeechWatch';
import { plainRegister } from '~/speech/tidy/registers';
import { rememberVetted } from '~/speech/tidy/vetted';
import { offerTidy } from './checkHeard';
import { giveUpQuietMs, type Hearing, hearWithRetries } from './hearOnce';
import { restAfterSilence } from './listenTurn';
import type { Confirmation, Next, Step } from './Step';

const promptStartMs = 6_000;
const quietPasses = 2;

/** Waits until the server has read the question, so that the microphone does not hear it. */
async function awaitPromptSpoken(loop: LoopContext, step: Step): Promise<void> {
  const { clock, settleSpeech } = loop.deps;
  const startedAt = clock.now();
  let spoke = false;
  let quietSince: number | undefined;
  while (clock.now() - startedAt < speechWaitMs) {
    const look = await step.until(loop.speech.look());
    if (look.playing) {
      spoke = true;
      quietSince = undefined;
    } else if (spoke) {
      quietSince ??= clock.now();
      if (clock.now() - quietSince >= settleMs(look)) return;
    } else if (clock.now() - startedAt >= promptStartMs) return;
    await step.until(settleSpeech(speechPollMs));
  }
}

/** The first hearing that brings words or an error. Each pass of silence begins with a chime. */
async function hearAnswer(loop: LoopContext, step: Step, prompt: string): Promise<Hearing | undefined> {
  for (let pass = 0; pass < quietPasses; pass++) {
    for (let quietMs = 0, chime = true; quietMs < giveUpQuietMs; chime = false) {
      const hearing = await hearWithRetries(loop, step, { at: 'confirm', chime, prompt });
      if (hearing.words || hearing.error) return hearing;
      quietMs += hearing.openMs;
    }
  }
  return undefined;
}

function send(loop: LoopContext, text: string): Next {
  loop.box.put(text);
  return { to: 'send' };
}

function startOver(loop: LoopContext, notice: 'cancelled' | 'sayAgain'): Next {
  loop.box.preview('');
  loop.notify(notice);
  return { to: 'listen' };
}

function sendChosen(loop: LoopContext, text: string, tidied: boolean): Next {
  const { session, tidy } = loop.inputs;
  rememberVetted(text);
  if (tidied) loop.deps.noteTidySent(session, tidy?.intent || plainRegister);
  return send(loop, text);
}

/** Hears the answer to "Did you mean…?" or "Send this one?". Anything but an answer is taken as a new message. */
export async function confirmByVoice(loop: LoopContext, step: Step, confirmation: Confirmation): Promise<Next> {
  const { words, gist = '', tidy = '', prompt, attempt } = confirmation;
  loop.show({ phase: 'confirming', gist, tidy });
  if (prompt && !loop.inputs.speechOff) await awaitPromptSpoken(loop, step);

  const answer = await hearAnswer(loop, step, prompt);
  if (!answer) return restAfterSilence(loop);
  if (answer.error) return { to: 'end', notice: '', error: answer.error };
  if (answer.command === 'stop') return { to: 'end', notice: 'endedStop' };
  if (answer.command === 'cancel') return startOver(loop, tidy ? 'cancelled' : 'sayAgain');

  switch (tidy ? tidyChoice(answer.words) : yesNoAnswer(answer.words)) {
    case 'tidy':
      return sendChosen(loop, tidy, true);
    case 'mine':
      return sendChosen(loop, words, false);
    case 'yes':
      return (await offerTidy(loop, step, { words, attempt })) ?? send(loop, words);
    case 'no':
      return startOver(loop, 'sayAgain');
    default:
      return { to: 'check', words: answer.words, confidence: answer.confidence, attempt };
  }
}
