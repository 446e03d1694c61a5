import type { claimMic } from '~/core/device/oneMic';
import { isNotWritten, isRefused, isSilence } from '~/core/native/speech/listen';
import { serverOf } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/servers/serverBase';
import { nextSevenAm, snoozeChoices } from '~/core/sessions/holds/snooze';
import { readRefusal } from '~/core/sessions/sends/replyOutcome';
import { currentLanguage, translate } from '~/i18n/runtime';
import { createStore } from '~/lib/store';
import { endsSentence } from '~/lib/text';
import type { Clock } from '~/lib/time';
import type { PhraseListener } from '~/speech/dictation/mic/phraseListener';
import { nothingOffered, type Offered } from '~/speech/heard/offered';
import { type OwnWords, ownWords, readHeard } from '~/speech/heard/readHeard';
import type { AudioModeSpeaker, LineEvents } from './AudioModeSpeaker';
import { type Briefing, type BriefingItem, BriefingQueue, briefingOpening, missingNote } from './briefing';
import type { Earcon } from './earcons';
import type { Gesture } from './GestureTracker';

/**
 * Reading the chats, reading the options, hearing a reply, waiting for its words, asking whether to send it, or silent
 * before that was answered.
 */
export type Mode = 'brief' | 'suggest' | 'listening' | 'writing' | 'confirm' | 'hushed';

/** How much of what waits is known. */
export type Known = 'nothing' | 'some' | 'all';

export interface AudioModeView {
  mode: Mode;
  /** The last line that was said or shown. */
  words: string;
  position: string;
}

export interface AudioModeDeps {
  speaker: Pick<AudioModeSpeaker, 'state' | 'say' | 'prefetch' | 'halt' | 'pause' | 'resume' | 'dispose'>;
  playEarcon(kind: Earcon): void;
  listener: Pick<PhraseListener, 'listen' | 'stop' | 'cancel' | 'onClosed' | 'onPartial' | 'playCue'>;
  clock: Clock;
  claimMic: typeof claimMic;
  /** What the microphone may have picked up since a time from a voice in the room. */
  readAloudSince(at: number): string[];
  /** What waits now, as far as it is known. */
  look(): Briefing;
  /** Runs words as a command for the playing song; false when they are none. */
  runSongCommand(words: string, onlyForSong: boolean): boolean;
  /** Takes the words out of the chat's text box. If they can't be sent, they stand in the chat. */
  sendReply(session: string, text: string): Promise<unknown>;
  /** Puts words into the chat's text box. */
  keepWords(session: string, text: string): void;
  dropWords(session: string, text: string): void;
  /** Resolves to why the reminder could not be set; empty if it was. */
  remind(session: string, at: number): Promise<string>;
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

/** A double tap sends only what the user has begun to hear, and not before they know that the chat has changed. */
const leastHeardMs = { reply: 1_000, news: 3_000 };

/** This evening or, once that is close, tomorrow morning. */
function nextReminder(now: number) {
  const evening = snoozeChoices(now).find(({ key }) => key === 'evening');
  return evening ? { at: evening.at, when: 'tonight' } : { at: nextSevenAm(new Date(now)), when: 'tomorrow morning' };
}

const gettingChats = 'Audio mode. Getting your chats…';

type Option = 'reply' | 'remind' | 'open';
const optionAfter: Record<Option, Option> = { reply: 'remind', remind: 'open', open: 'reply' };

/** The server that speaks while the user is at a chat: no other may get its words. Elsewhere, it is the current one. */
const speakingServer = (chat?: BriefingItem) => (chat ? serverOf(chat.session) : currentServerBase());

const asSentence = (text: string) => (endsSentence(text) ? text : `${text}.`);

function whyUnheard(error?: string): string {
  if (!error || error === 'cancelled' || isSilence(error)) return 'I didn’t hear anything.';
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
  readonly view = createStore<AudioModeView>({ mode: 'brief', words: gettingChats, position: '' });
  /** What the lists knew of as the reading began. */
  private known: Known = 'nothing';
  private hasActed = false;
  private queue: BriefingQueue;
  /** How much waits is said again with the first chat, until the user moves on. */
  private isOpening = false;
  private option: Option = 'reply';
  /** What the user has said to the current chat, and neither sent nor cancelled. It stands in the chat's text box, too. */
  private reply = '';
  /** The user has heard what is about to be sent, and how to cancel it. */
  private knowsReply = false;
  /** The user has been told that the chat has changed, but not heard that to its end. */
  private isNewsUnheard = false;
  /** From when on a double tap sends the reply. */
  private sendableAt = Number.POSITIVE_INFINITY;
  /** Raised when a hearing starts or is cancelled, so that a late answer is dropped. */
  private hearing = 0;
  /** What is still to be said, and the failures that the user has not heard to their end. */
  private outcomes: readonly Outcome[] = [];
  private closed = false;

  private readonly replyActions: Actions = {
    left: () => this.confirm(this.reply),
    up: () => void this.replyByVoice(),
    right: () => (this.knowsReply ? this.cancelReply() : this.leaveReply()),
    down: () => this.leaveReply(),
  };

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
    confirm: { ...this.replyActions, 'double-tap': () => void this.send() },
    hushed: { ...this.replyActions, 'double-tap': () => this.confirm(this.reply) },
  };

  constructor(private readonly deps: AudioModeDeps) {
    this.queue = new BriefingQueue(deps.look);
  }

  /**
   * Starts reading what the lists know of. If that was not all, it starts afresh once they know all, for somebody who has
   * heard of no chat and done nothing since.
   */
  brief(known: Known): void {
    const isLate = this.known === 'some' && known === 'all' && !this.hasActed && !this.queue.chat;
    if (known === 'nothing' || (this.known !== 'nothing' && !isLate)) return;
    this.known = known;
    this.closed = false;
    this.queue = new BriefingQueue(this.deps.look);
    this.isOpening = true;
    this.sayCurrent();
  }

  handle(gesture: Gesture): void {
    if (this.known === 'nothing') {
      this.say(gettingChats);
      return;
    }
    this.hasActed = true;
    const isHasty = this.mode === 'confirm' && this.deps.clock.now() < this.sendableAt;
    if (gesture === 'double-tap' && isHasty) return;
    if (!['left', 'double-tap', 'palm'].includes(gesture)) this.isOpening = false;
    this.deps.playEarcon(gesture);
    if (gesture === 'palm') this.stop();
    else this.actions[this.mode][gesture]?.();
  }

  /** Ends the speaking and the listening, as the page goes away. What was heard until then is kept. */
  close(): void {
    if (this.mode === 'listening') this.deps.listener.stop();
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

  /** Of several pieces, every second one is quoted: words of a chat or of the user, in their own language. */
  private say(
    words: string | string[],
    mode: Mode = 'brief',
    { onBegin, onEnd }: LineEvents = {},
    server = speakingServer(this.queue.chat),
  ): void {
    const pieces = [words].flat();
    this.show(pieces.join(''), mode);
    const line = pieces.map((text, at) => ({ text, lang: at % 2 ? undefined : 'en' }));
    const events = {
      onBegin,
      onEnd: () => {
        onEnd?.();
        this.sayOutcomes();
      },
    };
    this.deps.speaker.say(line, events, server);
  }

  private sayCurrent(prefix = ''): void {
    const { queue, deps } = this;
    const opening = this.isOpening ? briefingOpening(deps.look()) : '';
    const more = queue.takeMore();
    const [own, quoted] = queue.line;
    queue.markKnown();
    this.say([`${opening}${prefix}${more ? `${more} more came. ` : ''}${own}`, quoted]);
    deps.speaker.prefetch(queue.upcomingLine, speakingServer(queue.upcoming));
  }

  private next(): void {
    const outcome = this.queue.next();
    if (outcome !== 'end') {
      this.sayCurrent(outcome === 'backToLater' ? 'Back to the ones you kept for later. ' : '');
      return;
    }
    const briefing = this.deps.look();
    const note = missingNote(briefing);
    const all = briefing.isPartial ? 'That’s all I know of.' : 'That’s everything.';
    this.say(`${all}${note && ` ${note}.`} Swipe left to hear it again, or two fingers left to go back.`);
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
    const texts: Record<Option, string> = {
      reply: 'Reply: on my way.',
      remind: `Remind me ${nextReminder(this.deps.clock.now()).when}.`,
      open: 'Open the thread.',
    };
    this.option = option;
    this.say(prefix + texts[option], 'suggest');
  }

  private chooseOption(): void {
    const { chat } = this.queue;
    if (!chat) return;
    if (this.option === 'reply') this.confirm('On my way.');
    else if (this.option === 'remind') void this.remind(chat);
    else {
      this.deps.speaker.halt();
      this.deps.openThread(chat.session);
    }
  }

  private async remind({ session, who }: BriefingItem): Promise<void> {
    const { at, when } = nextReminder(this.deps.clock.now());
    this.say('Setting a reminder…');
    const why = await this.deps.remind(session, at);
    if (why) this.tell({ session, text: `No reminder for ${who}: ${asSentence(why)}`, failed: true });
    else this.tell({ session, text: `I’ll remind you of ${who} ${when}.` });
  }

  private async replyByVoice(why = ''): Promise<void> {
    const { chat } = this.queue;
    if (!chat) return this.say('Nothing to reply to here.');
    const { speaker, listener, playEarcon, clock, claimMic, readAloudSince } = this.deps;
    speaker.halt();
    this.show(`${why}Listening… reply to ${chat.who}`, 'listening');
    playEarcon('listen');
    const hearing = ++this.hearing;
    const offered = chat.kind === 'needs' ? unknownQuestion : nothingOffered;
    const startedAt = clock.now();
    const hasMic = claimMic(listener.stop);
    let partial = '';
    const subscriptions = [
      listener.onPartial((words) => {
        partial = words || partial;
      }),
      listener.onClosed(() => {
        listener.playCue('end');
        this.show('Getting the words…', 'writing');
      }),
    ];
    const { text, error } = await listener.listen({ chime: false, server: serverOf(chat.session), settleMs });
    for (const unsubscribe of subscriptions) unsubscribe();
    if (hearing !== this.hearing) return;
    // A recogniser may fail after it has shown words.
    const words = text.trim() || partial;
    if (this.closed || !hasMic()) {
      if (words) this.keepReply(chat.session, words);
      // Another microphone may be open, so nothing is said.
      return this.showStopped();
    }
    if (words) return this.takeReply(words, offered, ownWords(words, startedAt, readAloudSince));
    playEarcon('error');
    const reason = whyUnheard(error);
    this.sayNoReply(reason, { onEnd: () => isNotWritten(error) && void this.replyByVoice(`${reason} `) });
  }

  private takeReply(heard: string, offered: Offered, own: OwnWords): void {
    const { runSongCommand, playEarcon } = this.deps;
    const words = own.words || heard;
    // "Stop" and "Never mind" are answers, too, and nothing leaves without a double tap.
    const { kind } = readHeard(words, {
      offered,
      commands: [],
      language: currentLanguage(),
      isEcho: !own.words,
      // "Keep going" is the reply then.
      hasBegun: true,
      runSongCommand,
    });
    if (kind === 'text') this.confirm(words);
    else if (kind === 'song') this.sayNoReply('That was for the song.');
    else {
      playEarcon('error');
      this.sayNoReply(
        kind === 'echo'
          ? 'I only heard what is being read aloud. Swipe up to say it again.'
          : 'This chat asks you something that I can’t answer. Long press for its options, and open the thread.',
      );
    }
  }

  /** Says why there is no new reply. One from before still waits to be confirmed. */
  private sayNoReply(why: string, events?: LineEvents): void {
    if (this.reply) this.confirm(this.reply, `${why} Before, you said: `);
    else this.say(why, 'brief', events);
  }

  /** Takes the place of the reply from before; an empty one cancels that. */
  private keepReply(session: string, reply: string): void {
    if (reply === this.reply) return;
    if (this.reply) this.deps.dropWords(session, this.reply);
    if (reply) this.deps.keepWords(session, reply);
    this.reply = reply;
    this.knowsReply = false;
  }

  private cancelReply(): void {
    const { chat } = this.queue;
    if (chat) this.keepReply(chat.session, '');
    this.say('Not sent.');
  }

  private leaveReply(): void {
    this.reply = '';
    this.say('Not sent. Your words are in the chat’s text box.');
  }

  private confirm(reply: string, why = 'You said: '): void {
    const { queue, deps } = this;
    const { chat } = queue;
    if (!chat) return;
    const hasNews = queue.hasNews(chat.session) || (this.reply !== '' && this.isNewsUnheard);
    this.isNewsUnheard = hasNews;
    this.keepReply(chat.session, reply);
    const [own, quoted] = queue.line;
    const news = hasNews ? [`Wait, this chat has changed. ${own}`, quoted, ` ${why}`] : [why];
    queue.markKnown();
    this.sendableAt = Number.POSITIVE_INFINITY;
    const question = ` Double tap to send it to ${chat.who}. Swipe right to cancel.`;
    this.say([...news, asSentence(reply), question], 'confirm', {
      onBegin: () => {
        this.sendableAt = deps.clock.now() + leastHeardMs[hasNews ? 'news' : 'reply'];
      },
      onEnd: () => {
        this.knowsReply = true;
        this.isNewsUnheard = false;
      },
    });
  }

  private async send(): Promise<void> {
    const { chat } = this.queue;
    if (!chat) return;
    const { session, who } = chat;
    const { reply } = this;
    if (this.queue.hasNews(session)) return this.confirm(reply);
    this.reply = '';
    this.say('Sending…');
    try {
      await this.deps.sendReply(session, reply);
      this.tell({ session, text: `Sent to ${who}.` });
    } catch (failure) {
      const { error, unanswered } = readRefusal(failure);
      const text = unanswered
        ? `Your reply to ${who}: ${asSentence(error)} Your words are in the chat.`
        : `Not sent to ${who}: ${asSentence(error)} Your words are in the chat, to be sent again.`;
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
   * whose confirmation they cut off. A failure that the user cuts off is said again later. What belongs to another server
   * is a line of its own, which follows.
   */
  private sayOutcomes(): void {
    const { mode, outcomes } = this;
    const [first] = outcomes;
    const isSilent = ['idle', 'paused'].includes(this.deps.speaker.state.get());
    if (!first || !isSilent || (mode !== 'brief' && mode !== 'suggest')) return;
    const server = serverOf(first.session);
    const said = outcomes.filter(({ session }) => serverOf(session) === server);
    const others = outcomes.filter((outcome) => !said.includes(outcome));
    const failed = said.filter((outcome) => outcome.failed);
    this.outcomes = [...others, ...failed];
    this.deps.playEarcon(failed.length ? 'error' : 'sent');
    const onEnd = () => {
      this.outcomes = this.outcomes.filter((outcome) => !said.includes(outcome));
    };
    this.say(said.map(({ text }) => text).join(' '), mode, { onEnd }, server);
  }

  private stop(): void {
    this.deps.speaker.halt();
    this.hearing += 1;
    if (this.mode === 'listening' || this.mode === 'writing') this.deps.listener.cancel();
    this.showStopped();
  }

  private showStopped(): void {
    if (this.reply) this.show('Stopped. Double tap to hear your reply, which still waits.', 'hushed');
    else this.show('Stopped. Double tap to play.');
  }
}
