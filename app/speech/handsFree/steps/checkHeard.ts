import { translate } from '~/i18n/runtime';
import { joinDictated, parseVoiceCommand } from '~/speech/dictation/spokenEditing';
import { type LoopContext, settleMs, speechPollMs, speechWaitMs } from '~/speech/handsFree/LoopContext';
import { choiceOf, nothingOffered, type Offered, questionText } from '~/speech/heard/offered';
import { type SpokenCommand, spokenCommand } from '~/speech/heard/spokenCommands';
import { verdictOn } from '~/speech/heard/verdict';
import type { Step } from '~/speech/steps';
import { plainRegister } from '~/speech/tidy/registers';
import { rememberVetted, tidyOfferApplies, tidyRequest } from '~/speech/tidy/tidyOffer';
import { draftOf } from './countDown';
import { askToRepeat, explain, giveUpQuietMs, type Hearing, hearWithRetries } from './hearOnce';
import { endFor, restAfterSilence } from './listenTurn';
import type { Confirmation, HeardWords, Next } from './next';

const mostVoiceChecks = 2;
const promptStartMs = 6_000;
const quietPasses = 2;
const answersToDoubt = ['yes', 'send', 'no', 'again'] as const;

/** What the words answer: the open question with its options, or else the newest reply. */
function checkContext(loop: LoopContext, { question }: Offered): string {
  return question ? questionText(question) : (loop.inputs.replies()[0] ?? '');
}

async function askDidYouMean(loop: LoopContext, step: Step, heard: HeardWords): Promise<Next | undefined> {
  const { words, offered, confidence, attempt } = heard;
  const { session, server, speechOff } = loop.inputs;
  const say = speechOff ? undefined : translate('composer.handsFree.didYouMeanSay');
  const request = { text: words, session, context: checkContext(loop, offered), confidence, say };
  const { sure, gist, spoken } = await step.until(loop.deps.voiceCheck(request, server));
  if (sure) return undefined;
  const prompt = spoken ? translate('composer.handsFree.didYouMeanSay', { gist }) : '';
  return { to: 'confirm', words, offered, gist, prompt, attempt: attempt + 1 };
}

/** Leads to the offer of a tidied text, when the words go to a person and the server finds them messy. */
async function offerTidy(loop: LoopContext, step: Step, heard: HeardWords): Promise<Next | undefined> {
  const { words, offered, attempt } = heard;
  const { session, speechOff, tidy: settings } = loop.inputs;
  if (!session || !tidyOfferApplies(settings, words, true)) return undefined;
  loop.show({ phase: 'checking', heard: words, gist: '' });
  const say = speechOff ? undefined : translate('composer.tidy.say');
  const { messy, tidy, spoken } = await step.until(loop.deps.tidyText(tidyRequest(settings, words, session, say)));
  rememberVetted(words);
  if (!messy) return undefined;
  const prompt = spoken ? translate('composer.tidy.say', { tidy }) : '';
  return { to: 'confirm', words, offered, tidy, prompt, attempt };
}

/** Has the server check and tidy heard words where that is called for. Words that choose an answer need neither. */
export async function checkHeard(loop: LoopContext, step: Step, said: HeardWords): Promise<Next> {
  const { offered, attempt } = said;
  const language = loop.deps.language();
  const choice = choiceOf(said.words, offered, language);
  // There is no message yet that a command could be meant for.
  const command = parseVoiceCommand(said.words, language, 'blank');
  const { text: words, send } = !choice && command.kind === 'text' ? command : { text: said.words, send: false };
  const heard = { ...said, words };
  const countdown: Next = { to: 'countdown', words, offered, sends: send ? 'now' : undefined };
  // Nobody is asked about half of a message.
  const isGoingOn = () => loop.deps.listener.isBusy();
  // Whatever becomes of a choice, "reply two" means nothing to the agent.
  loop.box.restate(choice?.text ?? words);
  if (!loop.inputs.session || choice) return countdown;
  if (loop.inputs.checkWords && attempt < mostVoiceChecks) {
    loop.show({ phase: 'checking', heard: words });
    const doubt = await askDidYouMean(loop, step, heard);
    if (doubt && !isGoingOn()) return doubt;
  }
  const offer = isGoingOn() ? undefined : await offerTidy(loop, step, heard);
  return (!isGoingOn() && offer) || countdown;
}

/** Waits until the server has read the question, so that the microphone does not hear it. */
async function awaitPromptSpoken(loop: LoopContext, step: Step): Promise<void> {
  const { clock, settleSpeech } = loop.deps;
  const startedAt = clock.now();
  let spoke = false;
  let quietSince: number | undefined;
  while (clock.now() - startedAt < speechWaitMs) {
    const look = await step.until(loop.lookAtSpeech());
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
async function hearAnswer<Answer extends SpokenCommand>(
  loop: LoopContext,
  step: Step,
  question: { prompt: string; answers: readonly Answer[] },
): Promise<Hearing<Answer> | undefined> {
  for (let pass = 0; pass < quietPasses; pass++) {
    for (let quietMs = 0, chime = true; quietMs < giveUpQuietMs; chime = false) {
      const hearing = await hearWithRetries(loop, step, {
        at: 'confirm',
        chime,
        chooseFrom: () => nothingOffered,
        ...question,
      });
      if (hearing.doubt === 'cut') askToRepeat(loop);
      else if (hearing.words || hearing.error) return hearing;
      quietMs += hearing.openMs;
    }
  }
  return undefined;
}

/** The words go to the question that they were said to, if it is still open, or else as a message. */
const send = (loop: LoopContext, words: string, offered: Offered): Next => ({
  to: 'send',
  draft: draftOf(loop, { words, offered }),
});

function takeTidied(loop: LoopContext, tidied: string): void {
  const { session, tidy } = loop.inputs;
  rememberVetted(tidied);
  loop.deps.noteTidySent(session, tidy?.intent || plainRegister);
  loop.box.restate(tidied);
}

/** Hears the answer to "Did you mean…?" or "Send this one?". The message may also be said anew, or go on. */
export async function confirmByVoice(loop: LoopContext, step: Step, confirmation: Confirmation): Promise<Next> {
  const { words, offered, gist = '', tidy = '', prompt, attempt } = confirmation;
  loop.show({ phase: 'confirming', gist, tidy });
  if (prompt && !loop.inputs.speechOff) await awaitPromptSpoken(loop, step);

  const answers = tidy ? (['mine', ...answersToDoubt] as const) : answersToDoubt;
  const answer = await hearAnswer(loop, step, { prompt, answers });
  if (!answer) return restAfterSilence(loop);
  if (answer.error) return endFor(answer.error);
  // A yes to somebody else is none, and a "never mind" deletes nothing.
  if (answer.doubt === 'away' && !spokenCommand(answer.words, 'send', 'stop', 'leave')) {
    const isCancel = spokenCommand(answer.words, 'cancel') !== null;
    if (!isCancel) loop.box.add(answer.words);
    explain(loop, answer.doubt);
    return { to: 'countdown', words: isCancel ? words : joinDictated(words, answer.words), offered, sends: 'whenTold' };
  }
  const verdict = verdictOn({ words, gist, tidy }, answer.words);
  switch (verdict.kind) {
    case 'right':
      return (await offerTidy(loop, step, { words, offered, attempt })) ?? send(loop, words, offered);
    case 'tidied':
      if (loop.box.edited()) return { to: 'hold' };
      takeTidied(loop, tidy);
      return send(loop, tidy, nothingOffered);
    case 'own':
      rememberVetted(words);
      return send(loop, words, offered);
    case 'again':
    case 'cancel':
      loop.box.takeBack();
      loop.notify(tidy ? 'cancelled' : 'sayAgain');
      return { to: 'listen' };
    case 'end':
      return { to: 'end', notice: 'endedStop' };
    case 'wait':
      return { to: 'hold' };
    case 'more':
      if (loop.box.edited()) {
        loop.box.add(verdict.more);
        return { to: 'hold' };
      }
      loop.box.restate(verdict.words);
      if (!verdict.isSure) loop.notify('unsure');
      return { to: 'countdown', words: verdict.words, offered, sends: verdict.isSure ? undefined : 'whenTold' };
    case 'anew':
      return { to: 'check', words: answer.words, offered, confidence: answer.confidence, attempt };
  }
}
