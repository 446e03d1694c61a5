import { isNotWritten, isRefused, type QuietListenResult } from '~/core/native/speech/listen';
import { errorText } from '~/core/net/apiError';
import { currentLanguage, translate } from '~/i18n/runtime';
import { createStore } from '~/lib/store';
import { nothingOffered, type Offered } from '~/speech/heard/offered';
import { readHeard } from '~/speech/heard/readHeard';
import type { AudioModeSpeaker } from './AudioModeSpeaker';
import { type BriefingItem, BriefingQueue, briefingOpening } from './briefing';
import type { Earcon } from './earcons';
import type { Gesture } from './GestureTracker';

/** Reading the chats, reading the options, hearing a reply, or asking whether to send it. */
export type Mode = 'brief' | 'suggest' | 'listening' | 'confirm';

export interface AudioModeView {
  mode: Mode;
  /** The last line that was said or shown. */
  words: string;
  position: string;
}

export interface AudioModeDeps {
  speaker: Pick<AudioModeSpeaker, 'state' | 'say' | 'prefetch' | 'halt' | 'pause' | 'resume' | 'dispose'>;
  playEarcon(kind: Earcon): void;
  listen(): Promise<QuietListenResult>;
  cancelListening(): void;
  /** Whether a chat's agent waits for an answer or a permission. */
  isAsking(session: string): boolean;
  /** Runs words as a command for the playing song; false when they are none. */
  runSongCommand(words: string): boolean;
  /** Words that could not be sent are kept in the chat's draft. */
  sendReply(session: string, text: string): Promise<unknown>;
  openThread(session: string): void;
}

const audioModeOptions = { reply: 'Reply: on my way.', remind: 'Remind me tonight.', open: 'Open the thread.' };
type Option = keyof typeof audioModeOptions;
const optionAfter: Record<Option, Option> = { reply: 'remind', remind: 'open', open: 'reply' };

const asSentence = (text: string) => (/[.!?…]$/.test(text) ? text : `${text}.`);

function whyUnheard(error?: string): string {
  if (!error || error === 'cancelled') return 'I didn’t hear anything.';
  if (isRefused(error)) return translate('composer.micRefused');
  return isNotWritten(error) ? translate('composer.dictateFailed') : `I couldn’t listen: ${error}.`;
}

/** What a chat asks isn't known here, so a number may name an option, and a yes may be a permission. */
const unknownQuestion: Offered = {
  question: { key: '', part: 0, text: '', options: Array.from({ length: 9 }, (_, at) => ({ n: at + 1, label: '' })) },
  permission: true,
  chips: [],
};

type Actions = Partial<Record<Gesture, () => void>>;

/** What each gesture does in each mode, and what is said back. */
export class AudioModeController {
  readonly view = createStore<AudioModeView>({ mode: 'brief', words: 'Audio mode. Getting your chats…', position: '' });
  private queue = new BriefingQueue();
  private option: Option = 'reply';
  private reply = '';
  /** Raised when a hearing starts or is given up, so that a late answer is dropped. */
  private hearing = 0;

  private readonly actions: Record<Mode, Actions> = {
    brief: {
      right: () => this.next(),
      left: () => this.sayCurrent(),
      up: () => void this.replyByVoice(),
      down: () => (this.queue.keepForLater() ? this.sayCurrent('Later. ') : this.say('Nothing to keep here.')),
      'double-tap': () => this.pauseOrResume(),
      'long-press': () => this.openOptions(),
      'two-right': () => (this.queue.skipPerson(1) ? this.sayCurrent() : this.say('No one after this.')),
      'two-left': () => (this.queue.skipPerson(-1) ? this.sayCurrent() : this.say('No one before this.')),
    },
    suggest: {
      right: () => this.sayOption(optionAfter[this.option]),
      left: () => this.sayOption(this.option),
      up: () => void this.replyByVoice(),
      down: () => this.sayCurrent('Back. '),
      'long-press': () => this.sayCurrent('Back. '),
      'double-tap': () => this.chooseOption(),
    },
    listening: {},
    confirm: {
      'double-tap': () => void this.send(),
      left: () => this.confirm(this.reply),
      up: () => void this.replyByVoice(),
      right: () => this.say('Not sent.'),
      down: () => this.say('Not sent.'),
    },
  };

  constructor(private readonly deps: AudioModeDeps) {}

  /** Starts reading. Chats that arrive later are not added: the list must not move under a user who cannot see it. */
  brief(items: BriefingItem[], loadFailed = false): void {
    this.queue = new BriefingQueue(items);
    // Without the warning, "Nothing waiting." would pass for the truth.
    this.sayCurrent(
      (loadFailed ? 'I couldn’t get your chats, so this may be out of date. ' : '') + briefingOpening(items),
    );
  }

  handle(gesture: Gesture): void {
    this.deps.playEarcon(gesture);
    if (gesture === 'palm') this.stop();
    else this.actions[this.mode][gesture]?.();
  }

  /** Ends the speaking and the listening, as the page goes away. */
  close(): void {
    this.stopListening();
    this.deps.speaker.dispose();
  }

  private get mode(): Mode {
    return this.view.get().mode;
  }

  private show(words: string, mode: Mode = 'brief'): void {
    this.view.set({ mode, words, position: this.queue.position });
  }

  private say(words: string, mode: Mode = 'brief'): void {
    this.show(words, mode);
    this.deps.speaker.say(words);
  }

  private sayCurrent(prefix = ''): void {
    const { current, upcoming } = this.queue;
    this.say(prefix + (current?.say ?? 'Nothing here.'));
    if (upcoming) this.deps.speaker.prefetch(upcoming.say);
  }

  private next(): void {
    const outcome = this.queue.next();
    if (outcome === 'end') this.say('That’s everything. Swipe left to hear it again, or two fingers left to go back.');
    else this.sayCurrent(outcome === 'backToLater' ? 'Back to the ones you kept for later. ' : '');
  }

  private pauseOrResume(): void {
    const { speaker } = this.deps;
    const state = speaker.state.get();
    if (state === 'speaking' || state === 'loading') speaker.pause();
    else if (!speaker.resume()) this.sayCurrent();
  }

  private openOptions(): void {
    const { chat } = this.queue;
    if (chat) this.sayOption('reply', `Options for ${chat.who}. `);
    else this.say('No options here.');
  }

  private sayOption(option: Option, prefix = ''): void {
    this.option = option;
    this.say(prefix + audioModeOptions[option], 'suggest');
  }

  private chooseOption(): void {
    const { chat } = this.queue;
    if (this.option === 'reply') this.confirm('On my way.');
    else if (this.option === 'remind') this.say('Reminders are not built yet.');
    else if (chat) {
      this.show(chat.say);
      this.deps.speaker.halt();
      this.deps.openThread(chat.session);
    }
  }

  private async replyByVoice(): Promise<void> {
    const { chat } = this.queue;
    if (!chat) return this.say('Nothing to reply to here.');
    this.deps.speaker.halt();
    this.show(`Listening… reply to ${chat.who}`, 'listening');
    this.deps.playEarcon('listen');
    const hearing = ++this.hearing;
    const offered = this.deps.isAsking(chat.session) ? unknownQuestion : nothingOffered;
    let { text, error } = await this.deps.listen();
    if (hearing === this.hearing && isNotWritten(error)) {
      this.deps.playEarcon('error');
      this.show(whyUnheard(error), 'listening');
      ({ text, error } = await this.deps.listen());
    }
    if (hearing !== this.hearing) return;
    if (text.trim()) return this.takeReply(text.trim(), offered);
    this.deps.playEarcon('error');
    this.say(whyUnheard(error));
  }

  private takeReply(words: string, offered: Offered): void {
    const { runSongCommand, playEarcon } = this.deps;
    const commands = ['stop', 'leave', 'cancel'] as const;
    const { kind } = readHeard(words, { offered, commands, language: currentLanguage(), runSongCommand });
    if (kind === 'text') this.confirm(words);
    else if (kind === 'command' || kind === 'song') this.say('Not sent.');
    else {
      playEarcon('error');
      this.say('This chat asks you something that I can’t answer. Long press for its options, and open the thread.');
    }
  }

  private confirm(reply: string): void {
    this.reply = reply;
    const who = this.queue.chat?.who ?? 'them';
    this.say(`You said: ${asSentence(reply)} Double tap to send it to ${who}. Swipe right to cancel.`, 'confirm');
  }

  private async send(): Promise<void> {
    const { chat } = this.queue;
    if (!chat) return;
    this.say('Sending…');
    // The outcome is told wherever the user has got to meanwhile.
    try {
      await this.deps.sendReply(chat.session, this.reply);
      this.deps.playEarcon('sent');
      this.tellOutcome(`Sent to ${chat.who}.`);
    } catch (error) {
      this.deps.playEarcon('error');
      this.tellOutcome(`Not sent: ${asSentence(errorText(error))} Your words are in the chat’s text box.`);
    }
  }

  /** An open microphone would take the line for the user's next reply, so then it is only shown. */
  private tellOutcome(words: string): void {
    if (this.mode === 'listening') this.show(words, this.mode);
    else this.say(words, this.mode);
  }

  private stop(): void {
    this.deps.speaker.halt();
    this.stopListening();
    this.show('Stopped. Double tap to play.');
  }

  private stopListening(): void {
    this.hearing += 1;
    if (this.mode === 'listening') this.deps.cancelListening();
  }
}
