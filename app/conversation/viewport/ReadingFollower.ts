import type { Clock } from '~/lib/time';
import type { Span } from './distance';

const smallestBandPx = 40;
/** Fractions of the band: the margin at both ends, and where a sentence is brought to. */
const margin = 0.06;
const target = 0.38;

export const isInSight = (sentence: Span, band: Span) => sentence.bottom > band.top && sentence.top < band.bottom;

/** Whether a sentence can be read where it is. */
export const isWellPlaced = (sentence: Span, band: Span) =>
  isInSight(sentence, band) && sentenceScroll(sentence, band, false) === 0;

/**
 * How far to scroll so that the spoken sentence is easy to read in the visible band. Returns 0 for a sentence that is
 * well placed, unless `forced`.
 */
export function sentenceScroll(sentence: Span, band: Span, forced: boolean): number {
  const height = band.bottom - band.top;
  if (height < smallestBandPx) return 0;
  const top = sentence.top - band.top;
  const size = sentence.bottom - sentence.top;
  const isTall = size > height * (1 - 2 * margin);
  const isWellPlaced = isTall
    ? top >= 0 && top <= height * target
    : top >= height * margin && top + size <= height * (1 - margin);
  if (isWellPlaced && !forced) return 0;
  return top - Math.max(height * margin, Math.min(height * target, height * (1 - margin) - size));
}

const stepMs = 250;
/** The view is still settling at the bottom for this long after it opens. */
const armingMs = 1_200;
const coolDownMs = 700;
/** The highlight moves only once the server has confirmed a seek, so the view looks again after these delays. */
const afterSeekMs = [400, 900];
const smallestSeekS = 0.05;

/** The reply being read aloud, as far as scrolling depends on it. */
export interface Reading {
  /** The message id; absent while nothing is read. */
  id?: string;
  paused?: boolean;
  /** The position in seconds while paused, once the server has told it. */
  pausedAt?: number;
  /** The user's follow-along setting. */
  enabled: boolean;
  /** The message is among the new ones below the user's position. */
  unseen: boolean;
}

export interface FollowState {
  /** The view scrolls with the voice. */
  following: boolean;
  /** It would, but the user is somewhere else in the conversation. */
  detached: boolean;
}

export const notFollowing: FollowState = { following: false, detached: false };

/** The scrolling that a follower asks for. */
export interface FollowedView {
  /** The user has chosen a place of their own. */
  readonly isElsewhere: boolean;
  /** The user has just asked for something in this message, such as to hear it. */
  hasPressed(id: string): boolean;
  /** Scrolls to the spoken sentence if it is badly placed, or always when `forced`. Returns whether it scrolled. */
  showSentence(forced: boolean): boolean;
  leaveFoot(): void;
  readingEnded(wasFollowed: boolean): void;
}

/** Decides when a conversation follows the sentence being read aloud, and when it leaves the user alone. */
export class ReadingFollower {
  private reading: Reading = { enabled: true, unseen: false };
  private state = notFollowing;
  private armed = false;
  private detached = false;
  private detachedByUnseen = false;
  /** The spoken sentence has been out of sight since the user left it. */
  private isSentenceLost = false;
  private wasFollowed = false;
  /** The view is where the voice has taken it, and the user has left it there. */
  private isWithVoice = false;
  private coolDownUntil = 0;
  private cancelStep?: () => void;
  private cancelLateSteps: (() => void)[] = [];
  private cancelArming?: () => void;

  constructor(
    private readonly view: FollowedView,
    private readonly clock: Clock,
    private readonly onChange: (state: FollowState) => void,
  ) {}

  /** The first messages are there. */
  start(): void {
    this.cancelArming ??= this.clock.after(armingMs, () => {
      this.armed = true;
      if (this.hasReading && !this.detached) this.view.leaveFoot();
      this.update();
    });
  }

  get isFollowing(): boolean {
    return this.state.following;
  }

  get hasReading(): boolean {
    return this.reading.id !== undefined;
  }

  end(): void {
    this.cancelArming?.();
    this.cancelStep?.();
    this.dropLateSteps();
  }

  setReading(next: Reading): void {
    const previous = this.reading;
    this.reading = next;
    if (next.id !== previous.id || next.enabled !== previous.enabled) this.begin(previous);
    else if (this.detachedByUnseen && !next.unseen) this.attach();
    else if (Math.abs((next.pausedAt ?? Number.NaN) - (previous.pausedAt ?? Number.NaN)) >= smallestSeekS) {
      this.seeked();
    }
    this.update();
  }

  /** The user has scrolled or jumped away. */
  detach(): void {
    this.isWithVoice = false;
    if (!this.hasReading) return;
    this.dropLateSteps();
    this.detached = true;
    this.detachedByUnseen = false;
    this.wasFollowed = false;
    this.coolDownUntil = 0;
    this.update();
  }

  /** Follows again from the next step on. */
  attach(): void {
    if (!this.hasReading || !this.reading.enabled) return;
    this.detached = false;
    this.detachedByUnseen = false;
    this.isSentenceLost = false;
    this.coolDownUntil = 0;
    this.view.leaveFoot();
    this.update();
  }

  /** The user is where the spoken sentence can't be seen. */
  sentenceLost(): void {
    this.isSentenceLost = true;
  }

  /** The user has scrolled to where the spoken sentence can be read, which follows it again if they had lost it. */
  sentenceReached(): void {
    if (this.detached && this.isSentenceLost && !this.detachedByUnseen && !this.reading.paused) this.attach();
  }

  /** Follows again, and brings the sentence to its place at once. */
  resume(): void {
    this.attach();
    this.forceStepsAfter([0]);
  }

  /** The page is visible again, and the voice has gone on meanwhile. */
  pageShown(): void {
    if (!this.detached) this.resume();
  }

  private begin(previous: Reading): void {
    const { id, enabled, unseen } = this.reading;
    const ended = id === undefined && previous.id !== undefined;
    const { wasFollowed } = this;
    // Only whoever is at the end, or went along with the voice before, is taken to the next reading.
    const hasChosen = this.view.isElsewhere && !this.isWithVoice && !(id && this.view.hasPressed(id));
    this.detached = !enabled || unseen || hasChosen;
    this.detachedByUnseen = enabled && unseen && !hasChosen;
    this.isSentenceLost = false;
    if (id === undefined || !enabled) this.wasFollowed = false;
    if (id !== undefined && !this.detached && this.armed) this.view.leaveFoot();
    if (!ended) return;
    this.update();
    this.view.readingEnded(wasFollowed);
  }

  private seeked(): void {
    if (!this.armed || !this.reading.enabled) return;
    if (this.detached) {
      this.attach();
      this.forceStepsAfter([0, ...afterSeekMs]);
      return;
    }
    this.wasFollowed = true;
    this.step(false);
  }

  private forceStepsAfter(delays: number[]): void {
    this.dropLateSteps();
    this.cancelLateSteps = delays.map((ms) => this.clock.after(ms, () => this.step(true)));
  }

  private dropLateSteps(): void {
    for (const cancel of this.cancelLateSteps.splice(0)) cancel();
  }

  private step(forced: boolean): void {
    const now = this.clock.now();
    if (now >= this.coolDownUntil && this.view.showSentence(forced)) this.coolDownUntil = now + coolDownMs;
  }

  private keepStepping(): void {
    this.wasFollowed = true;
    this.isWithVoice = true;
    this.step(false);
    this.cancelStep = this.clock.after(stepMs, () => this.keepStepping());
  }

  private update(): void {
    const { hasReading, reading, state } = this;
    const following = this.armed && hasReading && !reading.paused && !this.detached;
    const detached = this.detached && hasReading && reading.enabled;
    if (following === state.following && detached === state.detached) return;
    this.state = { following, detached };
    this.cancelStep?.();
    if (following) this.keepStepping();
    this.onChange(this.state);
  }
}
