/*
 * Puts a doubtful or tidied message to the user and turns the spoken reply into the loop's next
 * step. It shows the question, waits until a prompt read aloud has ended, and then listens in
 * passes until there are words, an error or too much silence. A recognised command sends, restarts
 * or ends; other words go back to be checked as a new message. Each helper returns the next step
 * and does not run it.
 */
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { settleMs, speechPollMs, speechWaitMs } from '~/speech/handsFree/SpeechWatch';
import { nothingOffered, type Offered } from '~/speech/heard/offered';
import type { SpokenCommand } from '~/speech/heard/spokenCommands';
import type { Step } from '~/speech/steps/Step';
import { plainRegister } from '~/speech/tidy/registers';
import { rememberVetted } from '~/speech/tidy/vetted';
import { offerTidy } from './checkHeard';
import { draftOf } from './countDown';
import { giveUpQuietMs, type Hearing, hearWithRetries } from './hearOnce';
import { endFor, restAfterSilence } from './listenTurn';
import type { Confirmation, Next } from './next';

/**
 * If no speech has been noticed by then, the prompt is taken as not coming and listening begins.
 */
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
      // The quiet is timed from the first look without sound and starts over if sound returns, so
      // a short gap within the prompt doesn't count as its end.
      quietSince ??= clock.now();
      if (clock.now() - quietSince >= settleMs(look)) return;
    } else if (clock.now() - startedAt >= promptStartMs) return;
    await step.until(settleSpeech(speechPollMs));
  }
}

/** The first hearing that brings words or an error. Each pass of silence begins with a chime. */
async function hearAnswer(
  loop: LoopContext,
  step: Step,
  question: { prompt: string; answers: readonly SpokenCommand[] },
): Promise<Hearing | undefined> {
  for (let pass = 0; pass < quietPasses; pass++) {
    // Adds up the time the microphone was open, so several short hearings count like one long one.
    // The chime is dropped after the first hearing of a pass.
    for (let quietMs = 0, chime = true; quietMs < giveUpQuietMs; chime = false) {
      const hearing = await hearWithRetries(loop, step, { at: 'confirm', chime, ...question });
      if (hearing.words || hearing.error) return hearing;
      quietMs += hearing.openMs;
    }
  }
  return undefined;
}

/** The words go to the question that they were said to, if it is still open, or else as a message. */
const send = (loop: LoopContext, words: string, offered: Offered): Next => ({
  to: 'send',
  draft: draftOf(loop, words, offered),
});

function startOver(loop: LoopContext, notice: 'cancelled' | 'sayAgain'): Next {
  loop.box.takeBack();
  loop.notify(notice);
  return { to: 'listen' };
}

function sendTidied(loop: LoopContext, tidied: string): Next {
  // Comes before the restating, which would replace what the user has typed in the box. An edited
  // text is held for them to send.
  if (loop.box.edited()) return { to: 'hold' };
  const { session, tidy } = loop.inputs;
  rememberVetted(tidied);
  // An empty intent also falls back to the plain register, hence || and not ??.
  loop.deps.noteTidySent(session, tidy?.intent || plainRegister);
  loop.box.restate(tidied);
  return send(loop, tidied, nothingOffered);
}

function sendOwn(loop: LoopContext, words: string, offered: Offered): Next {
  rememberVetted(words);
  return send(loop, words, offered);
}

/** Hears the answer to "Did you mean…?" or "Send this one?". Anything but an answer is taken as a new message. */
export async function confirmByVoice(loop: LoopContext, step: Step, confirmation: Confirmation): Promise<Next> {
  const { words, offered, gist = '', tidy = '', prompt, attempt } = confirmation;
  loop.show({ phase: 'confirming', gist, tidy });
  if (prompt && !loop.inputs.speechOff) await awaitPromptSpoken(loop, step);

  const answer = await hearAnswer(loop, step, { prompt, answers: tidy ? ['mine', 'yes', 'no'] : ['yes', 'no'] });
  if (!answer) return restAfterSilence(loop);
  if (answer.error) return endFor(answer.error);
  // Gives false for words that are no command. That matches no case, so they fall through to the
  // check below.
  switch (answer.heard?.kind === 'command' && answer.heard.command) {
    case 'stop':
    case 'leave':
      return { to: 'end', notice: 'endedStop' };
    case 'cancel':
      return startOver(loop, tidy ? 'cancelled' : 'sayAgain');
    case 'yes':
      if (tidy) return sendTidied(loop, tidy);
      // Agreeing to the meaning can still lead to a tidy offer; the words are sent only when none
      // comes back.
      return (await offerTidy(loop, step, { words, offered, attempt })) ?? send(loop, words, offered);
    case 'no':
      // After a tidy offer, no refuses the tidied text and sends the user's own. After "Did you
      // mean…?" it refuses the words themselves, so they are taken back.
      return tidy ? sendOwn(loop, words, offered) : startOver(loop, 'sayAgain');
    case 'mine':
      return sendOwn(loop, words, offered);
  }
  // The attempt count is carried over, so rewording doesn't bring endless questions: a message
  // asked about at attempts 0 and 1 arrives with 2, where the voice check is skipped.
  return { to: 'check', words: answer.words, offered, confidence: answer.confidence, attempt };
}
