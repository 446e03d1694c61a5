import { translate } from '~/i18n/runtime';
import type { LoopContext } from '~/speech/handsFree/LoopContext';
import { choiceOf, type Offered } from '~/speech/heard/offered';
import type { Step } from '~/speech/steps/Step';
import { tidyOfferApplies, tidyRequest } from '~/speech/tidy/tidyOffer';
import { rememberVetted } from '~/speech/tidy/vetted';
import type { HeardWords, Next } from './next';

const mostVoiceChecks = 2;

/** What the words answer: the open question with its options, or else the newest reply. */
function checkContext(loop: LoopContext, { question }: Offered): string {
  if (!question) return loop.inputs.replies()[0] ?? '';
  return [question.text, ...question.options.map(({ n, label }) => `${n}. ${label}`)].join('\n');
}

async function askDidYouMean(loop: LoopContext, step: Step, heard: HeardWords): Promise<Next | undefined> {
  const { words, offered, confidence, attempt } = heard;
  const { session, speechOff } = loop.inputs;
  const say = speechOff ? undefined : translate('composer.handsFree.didYouMeanSay');
  const request = { text: words, session, context: checkContext(loop, offered), confidence, say };
  const { sure, gist, spoken } = await step.until(loop.deps.voiceCheck(request));
  if (sure) return undefined;
  const prompt = spoken ? translate('composer.handsFree.didYouMeanSay', { gist }) : '';
  return { to: 'confirm', words, offered, gist, prompt, attempt: attempt + 1 };
}

/** Leads to the offer of a tidied text, when the words go to a person and the server finds them messy. */
export async function offerTidy(loop: LoopContext, step: Step, heard: HeardWords): Promise<Next | undefined> {
  const { words, offered, attempt } = heard;
  const { session, speechOff, tidy: settings } = loop.inputs;
  if (!session || !tidyOfferApplies(settings, words)) return undefined;
  loop.show({ phase: 'checking', heard: words, gist: '' });
  const say = speechOff ? undefined : translate('composer.tidy.say');
  const { messy, tidy, spoken } = await step.until(loop.deps.tidyText(tidyRequest(settings, words, session, say)));
  rememberVetted(words);
  if (!messy) return undefined;
  const prompt = spoken ? translate('composer.tidy.say', { tidy }) : '';
  return { to: 'confirm', words, offered, tidy, prompt, attempt };
}

/** Has the server check and tidy heard words where that is called for. Words that choose an answer need neither. */
export async function checkHeard(loop: LoopContext, step: Step, heard: HeardWords): Promise<Next> {
  const { words, offered, attempt } = heard;
  const countdown: Next = { to: 'countdown', words, offered };
  loop.box.restate(words);
  if (!loop.inputs.session || choiceOf(words, offered, loop.deps.language())) return countdown;
  if (loop.inputs.checkWords && attempt < mostVoiceChecks) {
    loop.show({ phase: 'checking', heard: words });
    const doubt = await askDidYouMean(loop, step, heard);
    if (doubt) return doubt;
  }
  return (await offerTidy(loop, step, heard)) ?? countdown;
}
