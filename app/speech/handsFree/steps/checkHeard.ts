import { translate } from '~/i18n/runtime';
import { nextQuestionPart } from '~/speech/answers/spokenAnswers';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { tidyOfferApplies, tidyRequest } from '~/speech/tidy/tidyOffer';
import { rememberVetted } from '~/speech/tidy/vetted';
import { pickFromWords, questionAt } from './answerPick';
import type { HeardWords, Next, Step } from './Step';

const mostVoiceChecks = 2;

/** What the words answer: the open question with its options, or else the newest reply. */
function checkContext(loop: LoopContext): string {
  const { question, inputs } = loop;
  if (!question) return inputs.replies()[0] ?? '';
  const asked = questionAt(loop, Math.max(0, nextQuestionPart(question.key)));
  return asked ? [asked.question, ...asked.options.map(({ n, label }) => `${n}. ${label}`)].join('\n') : '';
}

async function askDidYouMean(loop: LoopContext, step: Step, heard: HeardWords): Promise<Next | undefined> {
  const { words, confidence, attempt } = heard;
  const { session, speechOff } = loop.inputs;
  const say = speechOff ? undefined : translate('composer.handsFree.didYouMeanSay');
  const request = { text: words, session, context: checkContext(loop), confidence, say };
  const { sure, gist, spoken } = await step.until(loop.deps.voiceCheck(request));
  if (sure) return undefined;
  const prompt = spoken ? translate('composer.handsFree.didYouMeanSay', { gist }) : '';
  return { to: 'confirm', words, gist, prompt, attempt: attempt + 1 };
}

/** Leads to the offer of a tidied text, when the words go to a person and the server finds them messy. */
export async function offerTidy(loop: LoopContext, step: Step, heard: HeardWords): Promise<Next | undefined> {
  const { words, attempt } = heard;
  const { session, speechOff, tidy: settings } = loop.inputs;
  if (!session || !tidyOfferApplies(settings, words)) return undefined;
  loop.show({ phase: 'checking', heard: words, gist: '' });
  const say = speechOff ? undefined : translate('composer.tidy.say');
  const { messy, tidy, spoken } = await step.until(loop.deps.tidyText(tidyRequest(settings, words, session, say)));
  rememberVetted(words);
  if (!messy) return undefined;
  return { to: 'confirm', words, tidy, prompt: spoken ? translate('composer.tidy.say', { tidy }) : '', attempt };
}

/** Has the server check and tidy heard words where that is called for. Words that pick an answer need neither. */
export async function checkHeard(loop: LoopContext, step: Step, heard: HeardWords): Promise<Next> {
  const { words, attempt } = heard;
  const countdown: Next = { to: 'countdown', words };
  if (!loop.inputs.session || pickFromWords(loop, words)) return countdown;
  if (loop.inputs.checkWords && attempt < mostVoiceChecks) {
    loop.show({ phase: 'checking', heard: words });
    const doubt = await askDidYouMean(loop, step, heard);
    if (doubt) return doubt;
  }
  return (await offerTidy(loop, step, heard)) ?? countdown;
}
