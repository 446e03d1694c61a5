import { translate } from '~/i18n/runtime';
import { tidyChoice, yesNoAnswer } from '~/speech/answers/confirmations';
import type { DictationParts } from '~/speech/dictation/controller/DictationController';
import { cancelPattern, normalizeCommand, stopPattern } from '~/speech/dictation/spokenEditing';
import { plainRegister } from '~/speech/tidy/registers';
import type { VoiceCheck } from '~/speech/tidy/services';
import { tidyOfferApplies, tidyRequest } from '~/speech/tidy/tidyOffer';
import { rememberVetted } from '~/speech/tidy/vetted';
import { hearAnswer, type SpokenAnswer, waitForSpokenQuestion } from './spokenQuestion';

const mostAttempts = 2;

/** The card that stands between dictated words and their sending. */
export interface DictationCheck {
  /**
   * "checking": the server is being asked. "shown" and "tidy": the card waits for a tap. "asking" and "tidyAsking": it
   * is also read aloud, and the answer is listened for.
   */
  phase: 'checking' | 'shown' | 'asking' | 'tidy' | 'tidyAsking';
  /** The words as they were heard. */
  words: string;
  /** What the server thinks was meant. */
  gist: string;
  tidy: string;
  /** The register of the tidied text. */
  intent: string;
  /** It is being tidied again in another register. */
  busy: boolean;
}

const says = (phrases: RegExp, words: string) => phrases.test(normalizeCommand(words));

/** Makes sure that dictated words were heard right, and offers a tidied version of messy ones to a person. */
export class WordsCheck {
  private card: DictationCheck | null = null;
  /** Aborted when the user moves on: whatever still waits for an answer then stops without effect. */
  private run = new AbortController();
  private inFlight = false;
  private sendDue = false;

  constructor(
    private readonly parts: Omit<DictationParts, 'check'>,
    private readonly onCard: (card: DictationCheck | null) => void,
  ) {}

  isWantedFor(words: string): boolean {
    const { checkWords, tidy } = this.parts.options();
    return Boolean(checkWords) || tidyOfferApplies(tidy, words);
  }

  /** Drops the card and whatever is under way. */
  cancel(): void {
    this.restart();
    this.setCard(null);
  }

  /** The countdown has run out: sends now, or as soon as the check in the background has found nothing. */
  sendWhenChecked(): void {
    if (this.inFlight) this.sendDue = true;
    else this.parts.send();
  }

  dropDueSend(): void {
    this.sendDue = false;
  }

  /** Checks words while the countdown runs, and stops it only in case of doubt. */
  async inBackground(words: string, confidence?: number): Promise<void> {
    const { deps, text, countdown } = this.parts;
    const signal = this.restart();
    this.inFlight = true;
    const { sure, gist } = await this.askServer(words, confidence);
    if (signal.aborted) return;
    if (sure) {
      if (await this.offerTidy(words, false, signal)) return;
      this.inFlight = false;
      if (this.sendDue && text.isAsPlaced) this.parts.send();
      return;
    }
    this.inFlight = false;
    if (!text.isAsPlaced) return;
    countdown.stop();
    const aloud = this.canAskAloud && (await deps.isScreenOff());
    if (signal.aborted) return;
    if (!aloud) return this.show({ phase: 'shown', words, gist });
    this.parts.eyesFree.set(true);
    await this.askDidYouMean(words, confidence);
  }

  /** Checks words before any countdown, for a user who may not be looking: a doubt is read aloud. */
  async askDidYouMean(words: string, confidence?: number, attempt = 0): Promise<void> {
    const signal = this.restart();
    if (attempt >= mostAttempts) {
      this.setCard(null);
      return this.tidyOrCountDown(words, signal);
    }
    if (!this.canAskAloud) {
      this.setCard(null);
      this.parts.countdown.start();
      return this.inBackground(words, confidence);
    }
    this.show({ phase: 'checking', words });
    // The placeholder stays in: the server fills it.
    const say = translate('composer.handsFree.didYouMeanSay');
    const { sure, gist, spoken } = await this.askServer(words, confidence, say);
    if (signal.aborted) return;
    if (sure) return this.tidyOrCountDown(words, signal);
    this.show({ phase: spoken ? 'asking' : 'shown', words, gist });
    if (!spoken) return;

    const answer = await this.answerTo(translate('composer.handsFree.didYouMeanSay', { gist }), signal);
    if (signal.aborted) return;
    if (answer === 'failed') return this.show({ phase: 'shown', words, gist });
    if (answer === 'none' || says(stopPattern, answer.words)) return this.setCard(null);
    const verdict = says(cancelPattern, answer.words) ? 'no' : yesNoAnswer(answer.words);
    if (!verdict) return this.takeInstead(answer, attempt + 1);
    this.setCard(null);
    if (verdict === 'no') {
      this.parts.text.take();
      this.parts.dictateAgain();
    } else if (!(await this.offerTidy(words, true, signal))) this.sendWords(words);
  }

  /** The card's Send, or Send mine. */
  async sendAsHeard(): Promise<void> {
    const { card } = this;
    if (!card) return;
    this.cancel();
    const wasInDoubt = card.phase === 'shown' || card.phase === 'asking';
    const offersTidy = wasInDoubt && tidyOfferApplies(this.parts.options().tidy, card.words);
    if (offersTidy && (await this.offerTidy(card.words, false, this.run.signal))) return;
    this.sendWords(card.words);
  }

  /** The card's Send tidy. Also tells the server the register. */
  sendTidied(): void {
    const { card } = this;
    this.cancel();
    if (!card?.tidy) return;
    this.parts.deps.noteTidySent(this.parts.options().session, card.intent);
    this.sendWords(card.tidy);
  }

  /** Tidies the card's words again in a register. True when the card then shows that text. */
  async retidy(intent: string): Promise<boolean> {
    const { card } = this;
    const { signal } = this.run;
    const { tidy: settings, session } = this.parts.options();
    if (card?.phase !== 'tidy' || card.busy || !settings?.person) return false;
    this.setCard({ ...card, busy: true });
    const { messy, tidy } = await this.parts.deps.tidyText(tidyRequest({ ...settings, intent }, card.words, session));
    if (signal.aborted) return false;
    this.setCard(messy ? { ...card, tidy, intent } : card);
    return messy;
  }

  /** True when the caller has nothing left to do: the offer has taken over, or the user has moved on. */
  private async offerTidy(words: string, asking: boolean, signal: AbortSignal): Promise<boolean> {
    const { deps, options, countdown } = this.parts;
    const { tidy: settings, session } = options();
    if (!tidyOfferApplies(settings, words)) return false;
    const aloud = this.canAskAloud && (asking || (await deps.isScreenOff()));
    if (signal.aborted) return true;
    if (aloud && !asking) this.parts.eyesFree.set(true);

    const say = aloud ? translate('composer.tidy.say') : undefined;
    const { messy, tidy, spoken } = await deps.tidyText(tidyRequest(settings, words, session, say));
    if (signal.aborted) return true;
    rememberVetted(words);
    if (!messy) return false;
    countdown.stop();
    this.inFlight = false;
    const offer = { words, tidy, intent: settings.intent || plainRegister };
    this.show({ phase: spoken ? 'tidyAsking' : 'tidy', ...offer });
    if (spoken) await this.hearTidyChoice(offer, signal);
    return true;
  }

  private async hearTidyChoice(offer: Pick<DictationCheck, 'words' | 'tidy' | 'intent'>, signal: AbortSignal) {
    const answer = await this.answerTo(translate('composer.tidy.say', { tidy: offer.tidy }), signal);
    if (signal.aborted) return;
    if (answer === 'failed') return this.show({ phase: 'tidy', ...offer });
    if (answer === 'none' || says(stopPattern, answer.words)) return this.setCard(null);
    if (says(cancelPattern, answer.words)) {
      this.setCard(null);
      return void this.parts.text.take();
    }
    const choice = tidyChoice(answer.words);
    if (choice === 'tidy') this.sendTidied();
    else if (choice === 'mine') this.sendWords(offer.words);
    else await this.takeInstead(answer, 1);
  }

  private async tidyOrCountDown(words: string, signal: AbortSignal): Promise<void> {
    if (await this.offerTidy(words, true, signal)) return;
    this.setCard(null);
    if (this.parts.text.isAsPlaced) this.parts.countdown.start();
  }

  /** An answer that is neither yes nor no is the message said again. */
  private takeInstead({ words, confidence }: Exclude<SpokenAnswer, string>, attempt: number): Promise<void> {
    this.parts.text.replace(words);
    return this.askDidYouMean(words, confidence, attempt);
  }

  private async answerTo(question: string, signal: AbortSignal): Promise<SpokenAnswer> {
    await waitForSpokenQuestion(this.parts.deps, question, signal);
    return hearAnswer(this.parts.deps, question, signal);
  }

  private async askServer(text: string, confidence?: number, say?: string): Promise<VoiceCheck> {
    const { checkWords, session, replies } = this.parts.options();
    if (!checkWords) return { sure: true, gist: '', spoken: false };
    return this.parts.deps.voiceCheck({ text, session, context: replies?.()[0], confidence, say });
  }

  private sendWords(words: string): void {
    rememberVetted(words);
    this.parts.text.replace(words);
    this.parts.send();
  }

  private get canAskAloud(): boolean {
    const { session, speechOff } = this.parts.options();
    return Boolean(session) && !speechOff;
  }

  private restart(): AbortSignal {
    this.run.abort();
    this.run = new AbortController();
    this.inFlight = false;
    this.sendDue = false;
    return this.run.signal;
  }

  private show(card: Pick<DictationCheck, 'phase' | 'words'> & Partial<DictationCheck>): void {
    this.setCard({ gist: '', tidy: '', intent: plainRegister, busy: false, ...card });
  }

  private setCard(card: DictationCheck | null): void {
    this.card = card;
    this.onCard(card);
  }
}
