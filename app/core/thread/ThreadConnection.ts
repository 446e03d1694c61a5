import { fetchConversationLog } from '~/core/api/conversations/log';
import { isScreenOff } from '~/core/native/screen';
import { openThreadStream, streamClientId, type ThreadStreamEvent } from '~/core/net/events';
import { type Poller, startPoller } from '~/lib/async/poller';
import { isPageFollowed, isPageVisible, onPageFollowed, onPageVisibility } from '~/lib/dom/visibility';
import { onThreadsReleased, threadsHeld } from './held';
import { pocketThread, releaseThread, unpocketThread } from './pocket';
import type { Arrival } from './state';

export const streamIdleMs = 45_000;
const streamRetryBaseMs = 1_000;
const streamHealthyMs = 5_000;
const streamFailLimit = 3;
const streamPollRetryMs = 30_000;
/** A stream that is silent for so long before its snapshot may be blocked on its way, so the thread is polled meanwhile. */
const streamDueMs = 5_000;
/** A stream that hasn't told by now what it should is held back on its way, and would tell all else as late. */
const streamOverdueMs = 15_000;
const firstLatencyMs = 400;

/** The I/O that a live thread depends on; tests inject their own. */
export interface ThreadDeps {
  openStream: typeof openThreadStream;
  fetchLog: typeof fetchConversationLog;
  isScreenOff(): Promise<boolean>;
}

export const threadDeps: ThreadDeps = {
  openStream: openThreadStream,
  fetchLog: fetchConversationLog,
  isScreenOff,
};

export type ThreadLog = Awaited<ReturnType<ThreadDeps['fetchLog']>>;

/** Whether a log has something that a stream hasn't told. */
type LogTest = (log: ThreadLog) => boolean;

/** Who follows a thread. */
interface ThreadFollower {
  /** The server tells of the thread again, or it no longer does. */
  onReachable(isReachable: boolean): void;
  onEvent(event: ThreadStreamEvent, arrival: Arrival): void;
  /** The thread is polled from now on. */
  onPolling(): void;
  onLog(log: ThreadLog, arrival: Arrival): void;
  /** The stream or a poll was refused. A stream is opened again by itself. */
  onRefused(error: unknown, fromPoll: boolean): void;
  /** How long the next poll waits. */
  pollDelay(): number;
}

/** Brings what a server tells of a thread: from the thread's event stream, and by polling while the stream keeps failing. */
export class ThreadConnection {
  /** When the server last sent anything about the thread. */
  lastHeardAt = Number.NEGATIVE_INFINITY;
  private gone = false;
  private stream: AbortController | undefined;
  private streamHeld = false;
  /** The stream has ended for good, or is held back on its way: the thread is polled until somebody comes back to it. */
  private closed = false;
  private failures = 0;
  private latency = firstLatencyMs;
  private retry: ReturnType<typeof setTimeout> | undefined;
  private poller: Poller | undefined;
  private pocketed = false;
  private unsubscribe: (() => void)[] = [];

  constructor(
    private readonly session: string,
    private readonly deps: ThreadDeps,
    private readonly follower: ThreadFollower,
  ) {}

  start(): void {
    this.gone = false;
    this.unsubscribe = [
      onPageFollowed((followed) => (followed ? void this.follow() : this.dropStream())),
      onPageVisibility((visible) => (visible ? this.show() : void this.hide())),
      onThreadsReleased(() => void this.release()),
    ];
    void this.follow();
  }

  end(): void {
    this.gone = true;
    for (const stop of this.unsubscribe) stop();
    this.dropStream();
    this.poller?.stop();
    this.poller = undefined;
    if (this.pocketed) unpocketThread(this.session);
  }

  /** Reads the thread anew at once, as when it has moved to another server or the user tries again. */
  restart(): void {
    this.closed = false;
    this.dropStream();
    void this.follow();
    this.refresh();
  }

  /** If the thread is polled instead of streamed, polls at once. An answer still on its way would be out of date. */
  refresh(): void {
    this.poller?.runAgain();
  }

  // The stream

  private dropStream(): void {
    clearTimeout(this.retry);
    this.stream?.abort();
    this.stream = undefined;
    this.follower.onReachable(false);
  }

  /** Reads the thread's stream, and reconnects when it ends. */
  async follow(): Promise<void> {
    if (this.gone || this.closed || this.stream || !isPageFollowed()) return;
    clearTimeout(this.retry);
    const stream = new AbortController();
    this.stream = stream;
    this.streamHeld = threadsHeld.get();
    let snapshotAt = 0;
    let silence: ReturnType<typeof setTimeout>[] = [];
    const onBytes = () => {
      silence.forEach(clearTimeout);
      silence = [
        setTimeout(() => snapshotAt || this.poll(), streamDueMs),
        setTimeout(() => snapshotAt || stream.abort(), streamOverdueMs),
        setTimeout(() => stream.abort(), streamIdleMs),
      ];
    };
    onBytes();
    const onEvent = (event: ThreadStreamEvent) => {
      if (this.stream !== stream) return;
      if (event.type === 'snapshot') snapshotAt = Date.now();
      this.take(event);
    };
    const onOpen = (latency: number) => {
      this.latency = latency;
    };
    await this.deps
      .openStream(this.session, { onOpen, onBytes, onEvent }, stream.signal, this.streamHeld, streamClientId)
      .catch((error) => this.stream === stream && this.follower.onRefused(error, false));
    silence.forEach(clearTimeout);
    if (this.stream !== stream) return;
    this.stream = undefined;
    if (!this.poller) this.follower.onReachable(false);
    if (this.closed) return this.poll();

    const healthy = snapshotAt > 0 && Date.now() - snapshotAt >= streamHealthyMs;
    this.failures = healthy ? 0 : this.failures + 1;
    const isFailing = this.failures >= streamFailLimit;
    if (isFailing) this.poll();
    const wait = isFailing ? streamPollRetryMs : (streamRetryBaseMs * 2 ** this.failures * (1 + Math.random())) / 2;
    this.retry = setTimeout(() => void this.follow(), wait);
  }

  private take(event: ThreadStreamEvent): void {
    const at = Date.now();
    this.lastHeardAt = at;
    if (event.type === 'closed') this.closed = true;
    if (event.type === 'snapshot') {
      this.follower.onReachable(true);
      this.poller?.stop();
      this.poller = undefined;
    }
    this.follower.onEvent(event, { at, latency: this.latency });
  }

  /** The stream should tell something soon. `missing` returns a test for the log, unless it has told that by then. */
  expectNews(missing: () => LogTest | undefined): void {
    const { stream } = this;
    for (const ms of [streamDueMs, streamOverdueMs]) setTimeout(() => void this.checkStream(missing, stream), ms);
  }

  /** If the log has more than the silent stream has told, that is held back on its way: polling is faster. */
  private async checkStream(missing: () => LogTest | undefined, stream?: AbortController): Promise<void> {
    const since = Date.now();
    if (!stream || this.stream !== stream || since - this.lastHeardAt < streamDueMs) return;
    const hasMore = missing();
    const log = hasMore && (await this.deps.fetchLog(this.session, stream.signal).catch(() => undefined));
    // What the stream has told meanwhile is newer than the log.
    if (!log || this.stream !== stream || this.lastHeardAt >= since || !hasMore(log)) return;
    this.closed = true;
    stream.abort();
  }

  // What the page and the phone do

  private async release(): Promise<void> {
    const { stream } = this;
    if (!stream || !this.streamHeld) return;
    const released = await releaseThread(this.session).catch(() => false);
    if (!released && this.stream === stream) this.restart();
  }

  private async hide(): Promise<void> {
    const off = await this.deps.isScreenOff();
    if (!off || this.gone || isPageVisible()) return;
    this.pocketed = true;
    pocketThread(this.session);
  }

  private show(): void {
    if (this.pocketed) unpocketThread(this.session);
    this.pocketed = false;
    this.closed = false;
    void this.follow();
  }

  // Polling

  private poll(): void {
    this.follower.onPolling();
    this.poller ??= startPoller(
      (signal) => this.ask(signal),
      () => this.follower.pollDelay(),
      { whileHidden: 'byEar' },
    );
  }

  private async ask(signal: AbortSignal): Promise<void> {
    const since = Date.now();
    try {
      const log = await this.deps.fetchLog(this.session, signal);
      const at = Date.now();
      if (signal.aborted) return;
      this.lastHeardAt = at;
      this.follower.onReachable(true);
      this.follower.onLog(log, { at, latency: at - since });
    } catch (error) {
      if (signal.aborted) return;
      this.follower.onReachable(false);
      this.follower.onRefused(error, true);
    }
  }
}
