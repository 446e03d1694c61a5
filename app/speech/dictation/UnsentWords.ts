import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { currentLanguage, type TextKey, translate } from '~/i18n/runtime';
import { tellsUnsent, type Utterance } from '~/speech/store/lastHeard';
import type { DictatedText } from './DictatedText';
import type { DictationDeps, DictationOptions } from './deps';
import { firstWordsAreFor, type KnownUnsent, stages } from './firstWords';
import { type MessageStage, parseVoiceCommand, spokenEdit } from './spokenEditing';

/** The last spoken answer to a question, by thread. If it fails, the user may give it again when the thread's page has gone. */
const lastAnswers = new Map<string, string>();
/** The threads of which the user has heard that a message has failed: with the answer that it was, or else an empty text. */
const toldFailures = new Map<string, string>();

/** What it shares with its dictation. */
interface UnsentHost {
  options(): DictationOptions;
  text: Pick<DictatedText, 'isBlank' | 'spoken' | 'hasTyped' | 'adopt'>;
  /** The user doesn't look at the screen. */
  isEyesFree(): boolean;
}

interface Opening {
  /** The press has stopped words that were about to send themselves. */
  hasStopped: boolean;
  /** What somebody who doesn't look has heard last. */
  heard?: Pick<Utterance, 'session' | 'line'>;
  /** The question that is open, as the app says it. */
  question?: string;
}

/** What words count as, if anything, once something else was brought back into the box. */
export interface WordsNow {
  words?: string;
  /** It was a message, and not an answer. */
  isMessage?: boolean;
}

/** What was not sent, for somebody who doesn't look. It tells them, and knows which of their words are about that. */
export class UnsentWords {
  /** Words wait in the box, and the user hasn't heard yet that they were not sent. */
  isUntold = false;
  /** What the user knew as the microphone opened. */
  private known: KnownUnsent = 'nothing';

  constructor(
    private readonly deps: DictationDeps,
    private readonly host: UnsentHost,
  ) {}

  /** A new chat is known by the key of its box. */
  private get session(): string {
    return this.host.options().session ?? newChatDraftKey;
  }

  // What the user hears of it

  /** Tells somebody who doesn't look, on whichever page they are by now. Resolves to whether it was said. */
  async tell(text: TextKey): Promise<boolean> {
    const { deps, host, session } = this;
    const { server, speechOff } = host.options();
    this.isUntold = false;
    const isWanted = !speechOff && (host.isEyesFree() || (await deps.isScreenDark()));
    if (isWanted) void deps.say(translate(text), server, { session });
    return isWanted;
  }

  /** Tells of what waits in the box, unless the user knows. */
  tellUntold(): void {
    if (this.isUntold && !this.host.text.isBlank) void this.tell('thread.notSent');
    this.isUntold = false;
  }

  /** A message could not be sent, or may not have been. */
  async tellFailure(why: 'thread.notSent' | 'thread.maybeSent', isAnswer: boolean): Promise<void> {
    if (await this.tell(why)) toldFailures.set(this.session, (isAnswer && lastAnswers.get(this.session)) || '');
  }

  // What their next words are about

  noteAnswer(words: string): void {
    lastAnswers.set(this.session, words);
    toldFailures.delete(this.session);
  }

  /** Notes what the user knows as the microphone opens. */
  open({ hasStopped, heard, question }: Opening): void {
    this.isUntold = hasStopped;
    this.known = this.read({ hasStopped, heard, question });
  }

  private read({ hasStopped, heard, question }: Opening): KnownUnsent {
    const { session } = this;
    if (hasStopped && this.host.isEyesFree()) return 'stopped';
    if (heard?.line === undefined || heard.session !== session || heard.line === question) {
      toldFailures.delete(session);
      return 'nothing';
    }
    const isRefused = heard.line === translate('composer.noTextYet');
    return isRefused || toldFailures.has(session) || tellsUnsent(heard, session) ? 'failed' : 'waiting';
  }

  /** How commands are understood. */
  get stage(): MessageStage {
    return stages[this.known];
  }

  /** What the first words are for. */
  purposeOf(words: string): ReturnType<typeof firstWordsAreFor> {
    const isFree = this.known === 'nothing' || this.known === 'waiting';
    const known = isFree && this.toldElsewhere() ? 'elsewhere' : this.known;
    return firstWordsAreFor(words, known, this.host.text, currentLanguage());
  }

  /**
   * The thread of which somebody in a new chat has heard last that something was not sent. The press that has led here may have
   * stopped that. Nobody else has said anything to them here.
   */
  private toldElsewhere(): string | undefined {
    const isNewChat = this.session === newChatDraftKey;
    const heard = isNewChat ? this.deps.lastHeard(undefined, newChatDraftKey) : undefined;
    return heard && tellsUnsent(heard, heard.session) ? heard.session : undefined;
  }

  /** What waits in another thread can be dropped from here. Only there can it be sent. */
  answerElsewhere(words: string): void {
    const { deps, host } = this;
    const session = this.toldElsewhere() ?? '';
    const { kind } = parseVoiceCommand(words, currentLanguage(), 'unsent');
    if (kind === 'send') void deps.say(translate('thread.notSent'), host.options().server, { session });
    else if (kind === 'cancel' || spokenEdit(words)) deps.layAsideUnsent(session);
  }

  /** Brings a message that has failed back into the box. After an answer has failed, "Send it" says that again. */
  takeUpFailed(words: string): WordsNow {
    const { options, text } = this.host;
    const answer = toldFailures.get(this.session);
    const { kind } = parseVoiceCommand(words, currentLanguage(), 'unsent');
    // After "No" and "Stop" it can still be given.
    if (kind !== 'wait' && kind !== 'stop') toldFailures.delete(this.session);
    if (answer) return { words: kind === 'send' ? answer : undefined };
    const { takeUpUnsent, unsent } = options();
    takeUpUnsent?.();
    text.adopt(unsent?.());
    if (!text.isBlank) return { words, isMessage: true };
    // It was sent or dropped since.
    if (kind === 'send') this.deps.noteHearing('noText');
    return {};
  }
}
