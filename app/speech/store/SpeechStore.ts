import type { SpeechCommandAnswer } from '~/core/api/speech/speech';
import type { SpeechAction } from '~/core/api/speech/speechCommands';
import { isNative } from '~/core/device/bridge';
import { errorText } from '~/core/model/apiError';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import { notePlaying } from '~/core/speech/readAloud';
import {
  type FinishedReply,
  finishedReplyMs,
  keepUnchanged,
  type SpeechRecord,
  type SpeechState,
} from '~/core/speech/speechState';
import { type Poller, startPoller } from '~/lib/async/poller';
import type { Id } from '~/lib/data/fields';
import { afterVisible, failureMs, onPageVisibility } from '~/lib/dom/visibility';
import type { Store } from '~/lib/store';
import { type Clock, waitOn } from '~/lib/time';
import { msLeft, sentencesLeft } from '~/speech/player/stepTargets';
import { LeaveCommands, speechSettleMs } from './LeaveCommands';
import { justBegunMs, lastHeard, type Utterance } from './lastHeard';
import { type HeardReply, momentOf, noteReply } from './noteReply';
import { speedStep } from './speedStep';

const pollMs = { live: 1_500, idle: 5_000, unreachable: 15_000 };
/** The server's record may lag this far behind a voice that sounds. */
const longestLagMs = 10_000;
/** Between two replies, or in a tunnel, nothing may be known of the speech for so long. */
const longestPauseMs = 30_000;
/** The last record survives failed polls for this long. */
const graceMs = 20_000;

interface CommandFields {
  /** The server to command, if not that of the reply on screen. */
  server?: string;
  session?: string;
  sentence?: number;
  /** What the player does after a replay. */
  then?: 'next';
}

/** Whoever presses a key outside the page waits no longer for what the server reads. */
const longestLookMs = 1_000;
/** After that, a server that doesn't answer may have gone on to another reply. */
const freshMs = 5_000;
/** Whoever can't look any more may still answer what they have heard this shortly before. */
const beforeDarkMs = 10_000;

/** What pending commands are expected to change. */
type SpeechOverlay = Partial<Pick<SpeechRecord, 'paused' | 'speaking' | 'speed' | 'muted'>>;

export interface SpeechDeps {
  state: Store<SpeechState>;
  clock: Clock;
  /** Resolves to null when there is no server to ask. */
  fetchNow(signal: AbortSignal): Promise<SpeechRecord | null>;
  send(action: SpeechAction, arg?: Id, fields?: CommandFields): Promise<SpeechCommandAnswer>;
  /** Where the last finished reply is remembered. */
  kept: Pick<Store<FinishedReply | null>, 'get' | 'set'>;
  /** Called with every record that is accepted. */
  onRecord(record: SpeechRecord): void;
  /** Called just before a speed command is sent. */
  onSpeedCommand(): void;
  /** Whether the voice of this device stands still; undefined while it doesn't read that server's reply. */
  isPausedHere(server: string): boolean | undefined;
  /** Pauses the voice of this device, which tells its server. Returns false if it doesn't read the reply. */
  pauseHere(paused: boolean, server?: string): boolean;
  /** Whether the user can't see this page on their phone. */
  isScreenDark(): Promise<boolean>;
  /** When the user has last opened or touched a thread, in ms. */
  lastTouchAt(): number;
  /** What the app itself has last said about a thread, such as "Not sent.", but for one. */
  lastLine(except?: string): Utterance | undefined;
}

/** Follows what the server reads aloud and steers it. The public methods are bound, so they can be passed around. */
export class SpeechStore {
  readonly state: Store<SpeechState>;
  /** Runs what leaves a reply. */
  readonly leaving: LeaveCommands;

  private readonly deps: SpeechDeps;
  /** The last accepted answer, without the overlay. */
  private record: SpeechRecord | null = null;
  private overlay: SpeechOverlay = {};
  private poller: Poller | undefined;
  private pollFailed = false;
  private lastAnswerAt = 0;
  /** Commands on their way. What a poll reads meanwhile may not show their effect yet. */
  private unanswered = 0;
  private readonly settleListeners = new Set<() => void>();
  private cancelErrorExpiry?: () => void;
  private cancelFinishedExpiry?: () => void;
  /** Until then this device speaks, or has begun to, whatever the record says. */
  private soundsUntil = 0;
  /** When something was last read, as far as is known. */
  private heardAt = Number.NEGATIVE_INFINITY;
  /** The reply that is read, or was read last, and the one before it. */
  private replies: readonly HeardReply[] = [];
  /** When the page was last hidden. */
  private hiddenAt = Number.NEGATIVE_INFINITY;
  /** When `wake` has begun the poll under way. A phone may tell of each sentence that it reads, so that poll is let finish. */
  private wokenAt?: number;
  /** How many sentences were skipped since the record was read. */
  private stepsOn = 0;

  constructor(deps: SpeechDeps) {
    this.deps = deps;
    this.state = deps.state;
    const { look, fail, wasHeard } = this;
    this.leaving = new LeaveCommands({ ...deps, look, fail, wasHeard });
  }

  /** Starts polling. The returned function stops it and forgets what this server said. */
  start(): () => void {
    this.lastAnswerAt = this.deps.clock.now();
    this.update({ kept: this.deps.kept.get() });
    const poller = startPoller(
      (signal) => this.poll(signal),
      () => this.pollDelay(),
      // A phone shows what is read on its lock screen, and has keys for it there.
      { whileHidden: () => isNative() && this.deps.clock.now() - this.heardAt < longestPauseMs },
    );
    this.poller = poller;
    const stopVisibility = onPageVisibility((visible) => {
      if (!visible) this.hiddenAt = this.deps.clock.now();
    });
    return () => {
      poller.stop();
      stopVisibility();
      this.soundsUntil = 0;
      this.record = null;
      this.overlay = {};
      this.pollFailed = false;
      this.update({ nowAskedAt: 0, finished: null, pausePress: null, histIdx: 1 });
    };
  }

  /** Polls at once, in place of a poll under way. */
  refresh = (): void => this.poller?.runAgain();

  /** This device began to speak: looks now, and often until the server's record shows it. */
  wake = (): void => {
    // A reply that has just ended may still be on record. The answer on its way will say so.
    this.heardAt = this.deps.clock.now();
    this.soundsUntil = this.heardAt + longestLagMs;
    this.pollFailed = false;
    if (this.wokenAt !== undefined && this.heardAt - this.wokenAt < freshMs) return;
    this.refresh();
    this.wokenAt = this.heardAt;
  };

  /** The voice of this device has stopped or goes on. The server may not know yet, or can't be reached. */
  followVoice = (): void => {
    const before = this.state.get().now;
    this.update();
    const { now } = this.state.get();
    if (!now?.live || now.paused === before?.paused) return;
    this.update({ pausePress: { paused: now.paused, at: this.deps.clock.now() } });
  };

  /** Whether a press may still be meant for the reply before. */
  hasJustBegun = (): boolean => this.state.get().now?.live === true && !this.wasHeard();

  /** Whether the reply that is read had been heard for a moment at a time of this device, in ms. */
  wasHeard = (at = this.deps.clock.now()): boolean => {
    const [reply] = this.replies;
    return this.state.get().now?.live === true && reply !== undefined && at - reply.began >= justBegunMs;
  };

  /** Sends a command and shows its expected effect at once. Resolves to null when it failed. */
  ctl = (action: SpeechAction, arg?: Id): Promise<SpeechCommandAnswer | null> => {
    const expected = this.expectedEffect(action);
    if (expected?.speed !== undefined) this.deps.onSpeedCommand();
    const send = () => this.command(action, arg, undefined, expected);
    const { now, nowAskedAt } = this.state.get();
    const goesOn = action === 'skip+' || action === 'para+';
    const isLast = goesOn && sentencesLeft(now, this.deps.clock.now() - nowAskedAt) <= this.stepsOn;
    return action === 'jump-end' || isLast ? this.leaving.endReply(send) : send();
  };

  /** Pauses or resumes; while nothing is read, replays the latest reply (of a thread, when one is given). */
  toggle = (session?: string): void => {
    const { now } = this.state.get();
    if (now?.live) this.setPaused(!now.paused);
    else this.replayLatest(session);
  };

  /** Pauses or resumes a reading, also one that the record does not show yet. */
  setPaused = (paused: boolean, fields?: Pick<CommandFields, 'server'>): void => {
    if (this.deps.pauseHere(paused, fields?.server)) {
      this.showError('');
      this.deps.clock.after(speechSettleMs, this.refresh);
    } else {
      void this.command('toggle', undefined, fields, { paused, speaking: !paused });
    }
  };

  /** Pauses or resumes for a key outside the page, which may have heard nothing of the server for a while. */
  toggleUnseen = async (session?: string): Promise<void> => {
    await this.lookUnseen();
    this.toggle(session);
  };

  /** What was heard last at a time of this device, in ms, but for what the app has said about one thread. */
  lastHeard = (at = this.deps.clock.now(), except?: string): Pick<Utterance, 'session' | 'line'> | undefined =>
    lastHeard(this.heard(except), at);

  /**
   * The thread that such a key answers, by what was heard as it was pressed: the one whose reply is read, or is paused. For
   * somebody who can't look, it is the thread they have heard last, also if that is over. Empty without one.
   */
  spokenUnseen = async (pressedAt = this.deps.clock.now()): Promise<string> => {
    const { clock, isScreenDark, lastTouchAt } = this.deps;
    // Before the wait: the press itself may show the page for a moment.
    const lookedAt = Math.max(this.hiddenAt, lastTouchAt());
    // The page may not know of the newest reply.
    const [isDark] = await Promise.all([isScreenDark(), this.lookUnseen()]);
    const { now, nowAskedAt } = this.state.get();
    // The key answers no new chat.
    if (isDark) return lastHeard(this.heard(newChatDraftKey), pressedAt, lookedAt - beforeDarkMs)?.session ?? '';
    const isRead = now?.live === true && clock.now() - nowAskedAt < freshMs;
    return (isRead && lastHeard(this.replies, pressedAt, pressedAt - justBegunMs)?.session) || '';
  };

  replayLatest = (session?: string): void => {
    this.resetTurns();
    // It would break off a reply that has just begun.
    void this.leaving.ifStillShown(() => this.command('replay', 1, session ? { session } : undefined));
  };

  /** Reads all that is unheard in a thread. */
  replayUnheard = (session: string) => this.command('replay-unheard', undefined, { session });

  /** Replays one spoken reply, from a sentence when one is given. */
  replayId = (id: Id, sentence?: number, fields?: Omit<CommandFields, 'sentence'>) =>
    this.command('replay-id', id, sentence === undefined ? fields : { sentence, ...fields });

  /** Moves the reading to a sentence; resolves to whether the server did. */
  gotoSentence = async (session: string, sentence: number): Promise<boolean> => {
    const go = () => this.command('goto-sentence', sentence, session ? { session } : undefined);
    const { now, nowAskedAt } = this.state.get();
    // Then the command would move the next reply.
    const mayHaveEnded = now !== null && msLeft(now) < this.deps.clock.now() - nowAskedAt;
    const answer = await (mayHaveEnded ? this.leaving.ifStillShown(go) : go());
    if (answer?.error) this.showError(answer.error);
    return answer !== null && !answer.error;
  };

  /** Steps one reply back in the history. */
  prevTurn = async (): Promise<void> => {
    const answer = await this.leaving.ifStillShown(() => this.command('prev', this.state.get().histIdx));
    if (answer && answer.out > 0) this.update({ histIdx: answer.out });
  };

  /** Steps one reply forward; at the latest one, jumps to its end. */
  nextTurn = (): void => {
    const histIdx = this.state.get().histIdx - 1;
    if (histIdx < 1) {
      void this.ctl('jump-end');
      return;
    }
    this.update({ histIdx });
    void this.leaving.ifStillShown(() => this.command('replay', histIdx));
  };

  resetTurns = (): void => this.update({ histIdx: 1 });

  /** Forgets the finished reply, also the remembered one. */
  dismissFinished = (): void => this.setFinished(null);

  /** Calls the listener shortly after every command, failed or not. Returns an unsubscribe function. */
  onSettled = (listener: () => void): (() => void) => {
    this.settleListeners.add(listener);
    return () => this.settleListeners.delete(listener);
  };

  /** Tells the user why something that they asked of the speech has failed. */
  fail = (error: unknown): undefined => void this.showError(errorText(error));

  private lookUnseen = () => Promise.race([this.look().catch(() => {}), waitOn(this.deps.clock, longestLookMs)]);

  /** Reads the server's record, and resolves to whether there is one. */
  private look = async (): Promise<boolean> => {
    const askedAt = this.deps.clock.now();
    const record = await this.deps.fetchNow(new AbortController().signal);
    if (record) this.accept(record, askedAt);
    return record !== null;
  };

  private async poll(signal: AbortSignal): Promise<void> {
    const askedAt = this.deps.clock.now();
    const end = () => {
      this.wokenAt = undefined;
    };
    signal.addEventListener('abort', end);
    let record: SpeechRecord | null;
    try {
      record = await this.deps.fetchNow(signal);
    } catch {
      if (signal.aborted) return;
      end();
      this.handleFailedPoll();
      return;
    }
    if (signal.aborted) return;
    end();
    this.pollFailed = false;
    this.lastAnswerAt = this.deps.clock.now();
    if (record) this.accept(record, askedAt);
    else this.forgetRecord();
  }

  private isUnreachable = (): boolean => this.deps.clock.now() - this.lastAnswerAt >= graceMs;

  private pollDelay(): number {
    if (this.pollFailed && this.isUnreachable()) return pollMs.unreachable;
    const sounds = this.deps.clock.now() < this.soundsUntil;
    return this.pollFailed || this.record?.live || sounds ? pollMs.live : pollMs.idle;
  }

  private handleFailedPoll(): void {
    this.pollFailed = true;
    // Whoever has paused this device's voice needs the key that lets it go on.
    if (this.isUnreachable() && this.ownVoice().paused === undefined) this.forgetRecord();
  }

  private forgetRecord(): void {
    this.record = null;
    this.update();
  }

  private accept(record: SpeechRecord, nowAskedAt: number): void {
    const previous = this.record;
    const lastHeardAt = this.heardAt;
    this.record = record;
    if (record.live && !record.paused) this.heardAt = this.deps.clock.now();
    if (!this.unanswered) {
      this.overlay = {};
      this.stepsOn = 0;
    }
    const played = notePlaying(this.state.get().played, record, nowAskedAt);
    const isNew = momentOf(record) !== momentOf(previous);
    // A slow server may have made the record long ago.
    const madeAt = (nowAskedAt + this.deps.clock.now()) / 2;
    this.replies = noteReply(this.replies, record, {
      now: madeAt,
      previous,
      lastAskedAt: this.state.get().nowAskedAt,
      // The page may have slept since.
      silentSince: Math.min(madeAt, lastHeardAt + pollMs.live),
    });
    const change = {
      nowAskedAt,
      played,
      ...(!this.unanswered && { pausePress: null }),
      // The replay keys start from what has come since.
      ...(isNew && record.live && !record.replay && { histIdx: 1 }),
    };
    if (record.live) {
      this.update({ ...change, finished: null });
    } else if (previous?.live && previous.title) {
      const { title, session, turn, server } = previous;
      this.setFinished({ title, session, turn, server, endedAt: this.deps.clock.now() }, change);
    } else {
      this.update(change);
    }
    this.deps.onRecord(record);
  }

  private heard(except?: string): readonly Utterance[] {
    const line = this.deps.lastLine(except);
    return line ? [...this.replies, line] : this.replies;
  }

  private setFinished(reply: FinishedReply | null, change: Partial<SpeechState> = {}): void {
    this.deps.kept.set(reply);
    this.cancelFinishedExpiry?.();
    if (reply)
      this.cancelFinishedExpiry = this.deps.clock.after(finishedReplyMs, () => this.update({ finished: null }));
    this.update({ ...change, finished: reply, kept: reply });
  }

  private expectedEffect(action: SpeechAction): SpeechOverlay | undefined {
    const { speed = 1, muted = false } = { ...this.record, ...this.overlay };
    switch (action) {
      case 'speed+':
        return { speed: speedStep(speed, 1) };
      case 'speed-':
        return { speed: speedStep(speed, -1) };
      case 'speed0':
        return { speed: 1 };
      case 'mute':
        return { muted: !muted };
      default:
        return undefined;
    }
  }

  private async command(
    action: SpeechAction,
    arg?: Id,
    fields?: CommandFields,
    expected?: SpeechOverlay,
  ): Promise<SpeechCommandAnswer | null> {
    this.unanswered++;
    this.stepsOn += Number(action === 'skip+');
    this.showError('');
    this.poller?.restart();
    if (expected) {
      this.overlay = { ...this.overlay, ...expected };
      const { paused } = expected;
      this.update(paused === undefined ? {} : { pausePress: { paused, at: this.deps.clock.now() } });
    }
    try {
      return await this.deps.send(action, arg, fields);
    } catch (error) {
      if (expected) {
        this.overlay = {};
        this.update({ pausePress: null });
      }
      this.fail(error);
      if (action === 'stop') this.deps.pauseHere(true);
      return null;
    } finally {
      this.unanswered--;
      this.poller?.restart();
      this.deps.clock.after(speechSettleMs, this.refresh);
      for (const listener of this.settleListeners) {
        this.deps.clock.after(speechSettleMs, () => this.settleListeners.has(listener) && listener());
      }
    }
  }

  /** An empty text takes the last error away. */
  private showError(error: string): void {
    this.cancelErrorExpiry?.();
    this.cancelErrorExpiry = error ? afterVisible(failureMs, () => this.update({ error: '' })) : undefined;
    this.update({ error });
  }

  /** What this device's voice does is known at once, and also without the server. */
  private ownVoice(): SpeechOverlay {
    const paused = this.record?.live ? this.deps.isPausedHere(this.record.server) : undefined;
    return paused === undefined ? {} : { paused, speaking: !paused };
  }

  /** Publishes a change together with the present record and overlay. */
  private update(change: Partial<SpeechState> = {}): void {
    this.state.set((state) => {
      const now = this.record && keepUnchanged(state.now, { ...this.record, ...this.ownVoice(), ...this.overlay });
      return keepUnchanged(state, { ...state, ...change, now });
    });
  }
}
