import { isNotWritten, isRefused } from '~/core/native/speech/listen';
import { errorText } from '~/core/net/apiError';
import { serverOf } from '~/core/net/routing/threadServers';
import { currentLanguage, translate } from '~/i18n/runtime';
import { createStore } from '~/lib/store';
import type { Clock } from '~/lib/time';
import type { PhraseListener } from '~/speech/dictation/mic/phraseListener';
import { nothingOffered, type Offered } from '~/speech/heard/offered';
import { readHeard } from '~/speech/heard/readHeard';
import type { AudioModeSpeaker, LineEvents } from './AudioModeSpeaker';
import { type BriefingItem, BriefingQueue, briefingOpening } from './briefing';
import type { Earcon } from './earcons';
import type { Gesture } from './GestureTracker';

/** Reading the chats, reading the options, hearing a reply, waiting for its words, or asking whether to send it. */
export type Mode = 'brief' | 'suggest' | 'listening' | 'writing' | 'confirm';

export interface AudioModeView {
  mode: Mode;
  /** The last line that was said or shown. */
  words: string;
  position: string;
}

export interface AudioModeDeps {
  speaker: Pick<AudioModeSpeaker, 'state' | 'say' | 'prefetch' | 'halt' | 'pause' | 'resume' | 'dispose'>;
  playEarcon(kind: Earcon): void;
  listener: Pick<PhraseListener, 'listen' | 'stop' | 'cancel' | 'onClosed' | 'playCue'>;
  clock: Clock;
  /** What the microphone may have picked up since a time from a voice in the room. */
  readAloudSince(at: number): string[];
  /** Whether a chat's agent waits for an answer or a permission. */
  isAsking(session: string): boolean;
  /** Runs words as a command for the playing song; false when they are none. */
  runSongCommand(words: string): boolean;
  /** Words that could not be sent are kept in the chat's draft. */
  sendReply(session: string, text: string): Promise<unknown>;
  /** Puts words into the chat's draft. */
  keepWords(session: string, text: string): void;
  openThread(session: string): void;
  /** Shows what went wrong with a chat after the page has closed. */
  tellLate(session: string, text: string): void;
}

/** How a reply fared. */
interface Outcome {
  session: string;
  text: string;
  failed?: boolean;
}

/** A reply may have pauses. Whoever is done can tap. */
const settleMs = 2_000;

/** A double tap sends only what the user has begun to hear. */
const leastHeardMs = 1_000;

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
  /** Is said again with the first chat, until the user moves on. */
  private opening = '';
  private option: Option = 'reply';
  private reply = '';
  /** From when on a double tap sends the reply. */
  private sendableAt = Number.POSITIVE_INFINITY;
  /** Raised when a hearing starts or is given up, so that a late answer is dropped. */
  private hearing = 0;
  /** What is still to be said, and the failures that the user has not heard to their end. */
  private outcomes: readonly Outcome[] = [];
  private closed = false;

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
    listening: { 'double-tap': () => this.deps.listener.stop() },
    writing: {},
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
  brief(items: BriefingItem[], missing?: string[]): void {
    this.closed = false;
    this.queue = new BriefingQueue(items);
    this.opening = briefingOpening(items, missing);
    this.sayCurrent();
  }

  handle(gesture: Gesture): void {
    const isHasty = this.mode === 'confirm' && this.deps.clock.now() < this.sendableAt;
    if (gesture === 'double-tap' && isHasty) return;
    if (!['left', 'double-tap', 'palm'].includes(gesture)) this.opening = '';
    this.deps.playEarcon(gesture);
    if (gesture === 'palm') this.stop();
    else this.actions[this.mode][gesture]?.();
  }

  /** Ends the speaking and the listening, as the page goes away. A reply that was spoken to its end is kept. */
  close(): void {
    const { chat } = this.queue;
    if (chat && this.mode === 'confirm') this.deps.keepWords(chat.session, this.reply);
    if (this.mode !== 'writing') this.stopListening();
    this.deps.speaker.dispose();
    this.closed = true;
    for (const outcome of this.outcomes) this.tell(outcome);
    this.outcomes = [];
  }

  private get mode(): Mode {
    return this.view.get().mode;
  }

  private show(words: string, mode: Mode = 'brief'): void {
    this.view.set({ mode, words, position: this.queue.position });
  }

  private say(words: string, mode: Mode = 'brief', { onBegin, onEnd }: LineEvents = {}): void {
    this.show(words, mode);
    this.deps.speaker.say(words, {
      onBegin,
      onEnd: () => {
        onEnd?.();
        this.sayOutcomes();
      },
    });
  }

  private sayCurrent(prefix = this.opening): void {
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

  private async replyByVoice(why = ''): Promise<void> {
    const { chat } = this.queue;
    if (!chat) return this.say('Nothing to reply to here.');
    const { speaker, listener, playEarcon, isAsking, clock, readAloudSince } = this.deps;
    speaker.halt();
    this.show(`${why}Listening… reply to ${chat.who}`, 'listening');
    playEarcon('listen');
    const hearing = ++this.hearing;
    const offered = isAsking(chat.session) ? unknownQuestion : nothingOffered;
    const startedAt = clock.now();
    const unsubscribe = listener.onClosed(() => {
      listener.playCue('end');
      this.show('Getting the words…', 'writing');
    });
    const { text, error } = await listener.listen({ chime: false, server: serverOf(chat.session), settleMs });
    unsubscribe();
    if (hearing !== this.hearing) return;
    const words = text.trim();
    if (this.closed) return words ? this.deps.keepWords(chat.session, words) : undefined;
    if (words) return this.takeReply(words, { offered, readAloud: readAloudSince(startedAt) });
    playEarcon('error');
    const reason = whyUnheard(error);
    this.say(reason, 'brief', { onEnd: () => isNotWritten(error) && void this.replyByVoice(`${reason} `) });
  }

  private takeReply(words: string, context: { offered: Offered; readAloud: string[] }): void {
    const { runSongCommand, playEarcon } = this.deps;
    const commands = ['stop', 'leave', 'cancel'] as const;
    const { kind } = readHeard(words, { ...context, commands, language: currentLanguage(), runSongCommand });
    if (kind === 'text') this.confirm(words);
    else if (kind === 'command' || kind === 'song') this.say('Not sent.');
    else {
      playEarcon('error');
      this.say(
        kind === 'echo'
          ? 'I only heard what is being read aloud. Swipe up to say it again.'
          : 'This chat asks you something that I can’t answer. Long press for its options, and open the thread.',
      );
    }
  }

  private confirm(reply: string): void {
    this.reply = reply;
    this.sendableAt = Number.POSITIVE_INFINITY;
    const who = this.queue.chat?.who ?? 'them';
    this.say(`You said: ${asSentence(reply)} Double tap to send it to ${who}. Swipe right to cancel.`, 'confirm', {
      onBegin: () => {
        this.sendableAt = this.deps.clock.now() + leastHeardMs;
      },
    });
  }

  private async send(): Promise<void> {
    const { chat } = this.queue;
    if (!chat) return;
    const { session, who } = chat;
    this.say('Sending…');
    try {
      await this.deps.sendReply(session, this.reply);
      this.tell({ session, text: `Sent to ${who}.` });
    } catch (error) {
      const text = `Not sent to ${who}: ${asSentence(errorText(error))} Your words are in the chat’s text box.`;
      this.tell({ session, text, failed: true });
    }
  }

  /** The outcome finds the user wherever they have got to meanwhile. */
  private tell(outcome: Outcome): void {
    if (!this.closed) {
      this.outcomes = [...this.outcomes, outcome];
      this.sayOutcomes();
    } else if (outcome.failed) this.deps.tellLate(outcome.session, outcome.text);
  }

  /**
   * Waits for silence: an open microphone would take the words for the next reply, and a double tap must not send a reply
   * whose confirmation they cut off. A failure that the user cuts off is said again later.
   */
  private sayOutcomes(): void {
    const { mode, outcomes } = this;
    const isSilent = ['idle', 'paused'].includes(this.deps.speaker.state.get());
    if (!outcomes.length || !isSilent || (mode !== 'brief' && mode !== 'suggest')) return;
    this.outcomes = outcomes.filter(({ failed }) => failed);
    this.deps.playEarcon(this.outcomes.length ? 'error' : 'sent');
    this.say(outcomes.map(({ text }) => text).join(' '), mode, {
      onEnd: () => {
        this.outcomes = this.outcomes.filter((outcome) => !outcomes.includes(outcome));
      },
    });
  }

  private stop(): void {
    this.deps.speaker.halt();
    this.stopListening();
    this.show('Stopped. Double tap to play.');
  }

  private stopListening(): void {
    this.hearing += 1;
    if (this.mode === 'listening' || this.mode === 'writing') this.deps.listener.cancel();
  }
}
