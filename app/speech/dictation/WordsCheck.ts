import { isSilence } from '~/core/native/speech/listen';
import { currentLanguage, translate } from '~/i18n/runtime';
import { waitOn } from '~/lib/time';
import { isEcho } from '~/speech/heard/readHeard';
import { spokenReply } from '~/speech/heard/spokenReply';
import { verdictOn } from '~/speech/heard/verdict';
import type { Step } from '~/speech/steps';
import { plainRegister } from '~/speech/tidy/registers';
import type { VoiceCheck } from '~/speech/tidy/services';
import { rememberVetted, tidyOfferApplies, tidyRequest } from '~/speech/tidy/tidyOffer';
import type { DictatedText } from './DictatedText';
import type { DictationDeps, DictationOptions } from './deps';
import { spokenPunctuation } from './spokenMarks';

const lookEveryMs = 250;
const quietAfterMs = 1_000;
const mustBeginMs = 6_000;
const longestWaitMs = 60_000;
const answerWithinMs = 12_000;
const mostAttempts = 2;

/** What becomes of the words in the box. While the microphone is open, it goes on listening beside the first three. */
export type DictationNext =
  /** They wait for the user. */
  | { to: 'rest' }
  /** They can be handed to another chat for this long. */
  | { to: 'offer'; ms: number }
  /** They send themselves, unless a check in the background finds a doubt. */
  | { to: 'count'; confidence?: number; isChecked?: boolean }
  /** They are checked before any countdown, for a user who may not be looking: a doubt is read aloud. */
  | { to: 'confirm'; words: string; confidence?: number; attempt?: number }
  /** The server doubts that they were heard right. */
  | { to: 'doubt'; words: string; gist: string }
  /** A tidied version is offered. */
  | { to: 'tidy'; words: string; tidy: string; isSpoken: boolean }
  /** The user has accepted them as they were heard. */
  | { to: 'accept'; words: string }
  /** The user says them again. */
  | { to: 'again' }
  /** They have answered the first questions of a set. The app says the next one, and listens for its answer. */
  | { to: 'ask'; question: string }
  | { to: 'send'; words?: string };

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

/** What the check shares with its dictation. */
interface CheckHost {
  text: Pick<DictatedText, 'takeBack' | 'restate'>;
  card(): DictationCheck | null;
  show(card: DictationCheck): void;
  /** The user can't look, so the rest happens by voice. */
  beginEyesFree(): void;
}

type ShownCard = Pick<DictationCheck, 'phase' | 'words'> & Partial<DictationCheck>;

type CheckStep = Extract<DictationNext, { to: 'confirm' | 'doubt' | 'tidy' | 'accept' }>;

const assumedSpeakingMs = (question: string) => Math.min(1_500 + 70 * question.length, 8_000);

/**
 * Waits until the server's question has been read aloud, so that the microphone does not pick it up. Returns whether that
 * is sure; without the phone's speech, the time is only estimated.
 */
async function waitForSpokenQuestion(deps: DictationDeps, question: string, step: Step): Promise<boolean> {
  const { clock } = deps;
  const startedAt = clock.now();
  let hasSpoken = false;
  let quietSince: number | undefined;
  while (true) {
    const speech = await step.until(deps.speechStatus());
    const now = clock.now();
    const waited = now - startedAt;
    if (!speech?.enabled || !speech.running) {
      await step.until(waitOn(clock, Math.max(0, assumedSpeakingMs(question) - waited)));
      return false;
    }
    hasSpoken ||= speech.playing;
    quietSince = speech.playing ? undefined : (quietSince ?? now);
    const isOver = hasSpoken ? now - (quietSince ?? now) >= quietAfterMs : waited >= mustBeginMs;
    if (isOver || waited >= longestWaitMs) return isOver;
    await step.until(deps.settleSpeech(lookEveryMs));
  }
}

type SpokenAnswer = { words: string; confidence?: number } | 'failed' | 'none';

/** Listens for the answer to a question of the app. The end of the step closes the microphone. */
async function hearAnswer(deps: DictationDeps, readAloud: string[], step: Step): Promise<SpokenAnswer> {
  const { clock, claimMic, listener, runSongCommand } = deps;
  const startedAt = clock.now();
  const hasMic = claimMic(listener.cancel);
  for (let chime = true; clock.now() - startedAt < answerWithinMs; chime = false) {
    const passAt = clock.now();
    const isClosed = step.onEnd(() => hasMic() && listener.cancel());
    const { text, error, brokeOff, confidence } = await step.until(listener.listen({ chime }));
    isClosed();
    if (!hasMic() || brokeOff || (error && error !== 'cancelled' && !isSilence(error))) return 'failed';
    const words = text.trim();
    // "Send this one" repeats the question, and answers it.
    const isOwn = !isEcho(words, readAloud) || spokenReply(words, 'yes', 'agreed', 'mine') !== null;
    if (words && isOwn && !runSongCommand(words))
      return { words: spokenPunctuation(words, currentLanguage(), true), confidence };
    // A listener that gives up at once must not be asked in a tight loop.
    await step.until(waitOn(clock, Math.max(0, passAt + lookEveryMs - clock.now())));
  }
  return 'none';
}

/** Makes sure that dictated words were heard right, and offers a tidied version of messy ones to a person. */
export class WordsCheck {
  constructor(
    private readonly deps: DictationDeps,
    private readonly options: () => DictationOptions,
    private readonly host: CheckHost,
  ) {}

  isWantedFor(words: string): boolean {
    const { checkWords, tidy } = this.options();
    return Boolean(checkWords) || tidyOfferApplies(tidy, words, true);
  }

  async run(next: CheckStep, step: Step): Promise<DictationNext | undefined> {
    switch (next.to) {
      case 'confirm':
        return this.confirm(step, next);
      case 'doubt':
        this.show({ phase: 'shown', words: next.words, gist: next.gist });
        return undefined;
      case 'tidy':
        return this.askTidy(step, next);
      case 'accept':
        return (await this.offerTidy(step, next.words, false)) ?? this.sendWords(next.words);
    }
  }

  /** Checks words while the countdown runs. Nothing comes of it unless there is a doubt, or something to tidy. */
  async inBackground(step: Step, words: string, confidence?: number): Promise<DictationNext | undefined> {
    const { sure, gist } = await step.until(this.askServer(words, confidence));
    if (sure) return this.offerTidy(step, words, false);
    if (!this.canAskAloud || !(await step.until(this.deps.isScreenDark()))) return { to: 'doubt', words, gist };
    this.host.beginEyesFree();
    return { to: 'confirm', words, confidence };
  }

  /** The card's Send, or Send mine. */
  accept(): DictationNext {
    const card = this.host.card();
    if (!card) return { to: 'rest' };
    const wasInDoubt = card.phase === 'shown' || card.phase === 'asking';
    const maybeMessy = wasInDoubt && tidyOfferApplies(this.options().tidy, card.words, true);
    return maybeMessy ? { to: 'accept', words: card.words } : this.sendWords(card.words);
  }

  /** The card's Send tidy. Also tells the server the register. */
  acceptTidy(): DictationNext {
    const card = this.host.card();
    if (!card?.tidy) return { to: 'rest' };
    this.deps.noteTidySent(this.options().session, card.intent);
    return this.sendWords(card.tidy);
  }

  /** Tidies the card's words again in a register. True when the card then shows that text. */
  async retidy(intent: string): Promise<boolean> {
    const card = this.host.card();
    const { tidy: settings, session } = this.options();
    if (card?.phase !== 'tidy' || card.busy || !settings?.person) return false;
    const busy = { ...card, busy: true };
    this.host.show(busy);
    const { messy, tidy } = await this.deps.tidyText(tidyRequest({ ...settings, intent }, card.words, session));
    if (this.host.card() !== busy) return false;
    this.host.show(messy ? { ...card, tidy, intent } : card);
    return messy;
  }

  private async confirm(
    step: Step,
    { words, confidence, attempt = 0 }: Extract<CheckStep, { to: 'confirm' }>,
  ): Promise<DictationNext | undefined> {
    const asTheyAre = async (): Promise<DictationNext> =>
      (await this.offerTidy(step, words, true)) ?? { to: 'count', isChecked: true };
    if (attempt >= mostAttempts) return asTheyAre();
    if (!this.canAskAloud) return { to: 'count', confidence };

    this.show({ phase: 'checking', words });
    // The placeholder stays in: the server fills it.
    const say = translate('composer.handsFree.didYouMeanSay');
    const { sure, gist, spoken } = await step.until(this.askServer(words, confidence, say));
    if (sure) return asTheyAre();
    this.show({ phase: spoken ? 'asking' : 'shown', words, gist });
    if (!spoken) return undefined;

    return this.askAloud(
      step,
      { phase: 'shown', words, gist },
      translate('composer.handsFree.didYouMeanSay', { gist }),
      attempt,
    );
  }

  /** A tidied version, if the words are messy and go to a person. */
  private async offerTidy(step: Step, words: string, asking: boolean): Promise<DictationNext | undefined> {
    const { deps } = this;
    const { tidy: settings, session } = this.options();
    if (!tidyOfferApplies(settings, words, true)) return undefined;
    const aloud = this.canAskAloud && (asking || (await step.until(deps.isScreenDark())));
    if (aloud && !asking) this.host.beginEyesFree();
    const say = aloud ? translate('composer.tidy.say') : undefined;
    const { messy, tidy, spoken } = await step.until(deps.tidyText(tidyRequest(settings, words, session, say)));
    rememberVetted(words);
    return messy ? { to: 'tidy', words, tidy, isSpoken: spoken } : undefined;
  }

  private async askTidy(
    step: Step,
    { words, tidy, isSpoken }: Extract<CheckStep, { to: 'tidy' }>,
  ): Promise<DictationNext | undefined> {
    const offer = { words, tidy, intent: this.options().tidy?.intent || plainRegister };
    this.show({ phase: isSpoken ? 'tidyAsking' : 'tidy', ...offer });
    if (!isSpoken) return undefined;
    return this.askAloud(step, { phase: 'tidy', ...offer }, translate('composer.tidy.say', { tidy }));
  }

  /** Hears what the user says to a question that is read aloud. If that fails, its card waits for a tap. */
  private async askAloud(
    step: Step,
    card: ShownCard,
    question: string,
    attempt = 0,
  ): Promise<DictationNext | undefined> {
    const { words } = card;
    const { text } = this.host;
    const answer = await this.answerTo(step, question);
    if (answer === 'failed') {
      this.show(card);
      return undefined;
    }
    if (answer === 'none') return { to: 'rest' };
    const verdict = verdictOn(card, answer.words);
    switch (verdict.kind) {
      case 'right':
        return (await this.offerTidy(step, words, true)) ?? this.sendWords(words);
      case 'tidied':
        return this.acceptTidy();
      case 'own':
        return this.sendWords(words);
      case 'again':
        return { to: 'again' };
      case 'cancel':
        text.takeBack();
        return { to: 'rest' };
      case 'wait':
      case 'end':
        return { to: 'rest' };
      case 'more':
        text.restate(verdict.words);
        return verdict.isSure ? { to: 'count', isChecked: true } : { to: 'rest' };
      case 'anew':
        text.restate(answer.words);
        return { to: 'confirm', ...answer, attempt: attempt + 1 };
    }
  }

  private async answerTo(step: Step, question: string) {
    const isOver = await waitForSpokenQuestion(this.deps, question, step);
    return hearAnswer(this.deps, isOver ? [] : [question], step);
  }

  private async askServer(text: string, confidence?: number, say?: string): Promise<VoiceCheck> {
    const { checkWords, session, server, replies } = this.options();
    if (!checkWords) return { sure: true, gist: '', spoken: false };
    return this.deps.voiceCheck({ text, session, context: replies?.()[0], confidence, say }, server);
  }

  private sendWords(words: string): DictationNext {
    rememberVetted(words);
    return { to: 'send', words };
  }

  private get canAskAloud(): boolean {
    const { session, speechOff } = this.options();
    return Boolean(session) && !speechOff;
  }

  private show(card: ShownCard): void {
    this.host.show({ gist: '', tidy: '', intent: plainRegister, busy: false, ...card });
  }
}
