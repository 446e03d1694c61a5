import {
  type CachedThread,
  cachedThreadNow,
  cacheThread,
  dropCachedThread,
  loadCachedThread,
} from '~/core/cache/threads';
import { isScreenOff } from '~/core/native/screen';
import { ApiError, errorText } from '~/core/net/apiError';
import { openThreadStream, streamClientId, type ThreadStreamEvent } from '~/core/net/events';
import type { Answer } from '~/core/net/request';
import { type Poller, startPoller } from '~/core/sessions/poller';
import { isPageVisible, onPageVisibility } from '~/lib/page';
import { createStore, type Store } from '~/lib/store';
import { sleep } from '~/lib/time';
import { onThreadsReleased, threadsHeld } from './held';
import { earlierPage, fetchConversationLog, fetchEarlierMessages } from './log';
import { mergeAround, messageAtOrBefore, messageSignature, prependMessages } from './messages';
import { type Approval, readMessages, type ServerMessage } from './messageTypes';
import { pocketThread, releaseThread, unpocketThread } from './pocket';
import { addSend, markFailed, pendingSends, pruneSends, userSends } from './sends';
import { emptyThread, foldEvent, foldSnapshot, type ThreadLiveState } from './state';

const streamIdleMs = 45_000;
const retryBaseMs = 1_000;
export const streamRetryCapMs = 30_000;
const healthyStreamMs = 5_000;
const failuresBeforePolling = 3;
const retryWhilePollingMs = 30_000;
const cacheDelayMs = 2_000;
const firstLatencyMs = 400;

const jumpPage = 500;
const jumpPages = 12;
const jumpPauseMs = 60;
const turnPage = 200;
const turnPages = 6;

/** A thread as its view needs it: what the server says, and what this page knows beside it. */
export interface ThreadView extends ThreadLiveState {
  /** "connecting" until the first snapshot, "poll" while the stream will not stay up. */
  transport: 'connecting' | 'stream' | 'poll';
  earlier: { loading: boolean; error: string };
  /** Messages that were taken back on this page. */
  retracted: ReadonlySet<string>;
  /** The user has sent something, and no reply has come yet. */
  awaiting: boolean;
}

/** A reply as the speech player names it. */
interface SpokenTurn {
  id?: number;
  at: number;
}

/** What a live thread reaches the world by; tests hand in their own. */
export interface ThreadDoors {
  openStream: typeof openThreadStream;
  fetchLog: typeof fetchConversationLog;
  isScreenOff(): Promise<boolean>;
}

export const threadDoors: ThreadDoors = {
  openStream: openThreadStream,
  fetchLog: fetchConversationLog,
  isScreenOff,
};

const fromCache = ({ messages, older }: CachedThread) => ({ messages, older, loaded: true, stale: true });

const isShellResult = ({ role, shell }: ServerMessage) =>
  role === 'user' && (shell?.stdout !== undefined || shell?.stderr !== undefined);

/**
 * Keeps one open thread up to date: from the cache at once, then by the thread's event stream, and by asking the server
 * again and again while that stream will not stay up. It lives as long as the view that shows the thread.
 */
export class LiveThread {
  readonly view: Store<ThreadView>;

  private gone = false;
  private stream: AbortController | undefined;
  private streamHeld = false;
  private closed = false;
  private snapshotAt = 0;
  private failures = 0;
  private latency = firstLatencyMs;
  private retry: ReturnType<typeof setTimeout> | undefined;
  private poller: Poller | undefined;
  private cacheTimer: ReturnType<typeof setTimeout> | undefined;
  private signature = '';
  private activeAt = 0;
  private pocketed = false;
  private unfollow: (() => void)[] = [];

  constructor(
    readonly session: string,
    private readonly doors: ThreadDoors = threadDoors,
  ) {
    const cached = cachedThreadNow(session);
    this.view = createStore<ThreadView>({
      ...emptyThread,
      ...(cached?.messages.length ? fromCache(cached) : {}),
      transport: 'connecting',
      earlier: { loading: false, error: '' },
      retracted: new Set(),
      awaiting: false,
    });
  }

  /** Starts following the thread. Answers how to end it. */
  start(): () => void {
    this.gone = false;
    void this.fillFromCache();
    this.unfollow = [
      onPageVisibility((visible) => (visible ? this.show() : void this.hide())),
      onThreadsReleased(() => void this.release()),
      pendingSends(this.session).subscribe(() => this.settle()),
    ];
    void this.follow();
    return () => this.end();
  }

  private end(): void {
    this.gone = true;
    for (const stop of this.unfollow) stop();
    this.dropStream();
    this.poller?.stop();
    this.poller = undefined;
    if (this.cacheTimer !== undefined) this.writeCache();
    if (this.pocketed) unpocketThread(this.session);
  }

  private async fillFromCache(): Promise<void> {
    if (this.view.get().loaded) return;
    const cached = await loadCachedThread(this.session);
    if (!cached?.messages.length || this.snapshotAt || this.view.get().loaded) return;
    this.patch(fromCache(cached));
  }

  private patch(change: Partial<ThreadView>): void {
    this.change((view) => ({ ...view, ...change }));
  }

  /** Every change of the record goes through here, so that what follows from new messages follows at once. */
  private change(next: (view: ThreadView) => ThreadView): void {
    const before = this.view.get();
    const after = next(before);
    this.view.set(after);
    if (after.messages !== before.messages || after.stale !== before.stale) this.noteMessages(after);
    this.settle();
  }

  /** Nothing is awaited once a reply stands last and nothing that the user has sent is still on its way. */
  private settle(): void {
    const { awaiting, messages } = this.view.get();
    const last = messages.at(-1);
    if (!awaiting || !last || (last.role !== 'assistant' && !isShellResult(last))) return;
    const sends = pruneSends(pendingSends(this.session).get(), userSends(messages));
    if (!sends.some(({ state }) => state === 'sending' || state === 'sent')) this.patch({ awaiting: false });
  }

  private noteMessages({ messages, stale }: ThreadView): void {
    if (stale) return;
    const signature = messageSignature(messages);
    if (signature !== this.signature) this.activeAt = Date.now();
    this.signature = signature;

    const sends = pendingSends(this.session);
    if (sends.get().length) sends.set(pruneSends(sends.get(), userSends(messages)));
    this.cacheTimer ??= setTimeout(() => this.writeCache(), cacheDelayMs);
  }

  private writeCache(): void {
    clearTimeout(this.cacheTimer);
    this.cacheTimer = undefined;
    const { messages, older, stale } = this.view.get();
    if (!stale && messages.length) void cacheThread(this.session, messages, older);
  }

  private markActive(): void {
    this.activeAt = Date.now();
  }

  // The stream

  private dropStream(): void {
    clearTimeout(this.retry);
    this.stream?.abort();
    this.stream = undefined;
  }

  /** Follows the thread's stream, and comes back when it has ended. */
  private async follow(): Promise<void> {
    if (this.gone || this.stream || !isPageVisible()) return;
    clearTimeout(this.retry);
    const stream = new AbortController();
    this.stream = stream;
    this.streamHeld = threadsHeld.get();
    let snapshotAt = 0;
    let idle = setTimeout(() => stream.abort(), streamIdleMs);
    const onBytes = () => {
      clearTimeout(idle);
      idle = setTimeout(() => stream.abort(), streamIdleMs);
    };
    const onEvent = (event: ThreadStreamEvent) => {
      if (this.stream !== stream) return;
      if (event.type === 'snapshot') snapshotAt = Date.now();
      this.take(event);
    };
    const onOpen = (latency: number) => {
      this.latency = latency;
    };
    await this.doors
      .openStream(this.session, { onOpen, onBytes, onEvent }, stream.signal, this.streamHeld, streamClientId)
      .catch((error) => this.stream === stream && this.refused(error));
    clearTimeout(idle);
    if (this.stream !== stream) return;
    this.stream = undefined;
    if (this.gone || !isPageVisible()) return;
    if (this.closed) return this.poll();

    const healthy = snapshotAt > 0 && Date.now() - snapshotAt >= healthyStreamMs;
    this.failures = healthy ? 0 : this.failures + 1;
    if (this.failures >= failuresBeforePolling) this.poll();
    const cap = Math.min(streamRetryCapMs, retryBaseMs * 2 ** this.failures);
    const wait = this.failures >= failuresBeforePolling ? retryWhilePollingMs : (cap * (1 + Math.random())) / 2;
    this.retry = setTimeout(() => void this.follow(), wait);
  }

  private take({ type, data }: ThreadStreamEvent): void {
    const at = Date.now();
    if (type === 'working' || type === 'approval') this.markActive();
    if (type === 'closed') this.closed = true;
    if (type === 'snapshot') {
      this.snapshotAt = at;
      this.poller?.stop();
      this.poller = undefined;
    }
    this.change((view) => ({
      ...view,
      ...foldEvent(view, type, data, { at, latency: this.latency }),
      transport: type === 'snapshot' ? 'stream' : view.transport,
    }));
  }

  /** What a status says of the thread itself. Other failures of the stream pass, and it is opened again. */
  private refused(error: unknown, fromPoll = false): void {
    const status = error instanceof ApiError ? error.status : undefined;
    if (status === 404) this.patch({ missing: true, loaded: true, error: '' });
    else if (status === 423) this.seal();
    else if (status === 401 || fromPoll) this.patch({ error: errorText(error), loaded: true });
  }

  /** A sealed thread is kept encrypted on its server: its words must not stay on this device either. */
  private seal(): void {
    this.patch({ sealed: true, loaded: true, messages: [], error: '', stale: false });
    clearTimeout(this.cacheTimer);
    this.cacheTimer = undefined;
    void dropCachedThread(this.session);
  }

  /** The thread lives on another server now. */
  restart(): void {
    this.dropStream();
    void this.follow();
  }

  private async release(): Promise<void> {
    const { stream } = this;
    if (!stream || !this.streamHeld) return;
    const released = await releaseThread(this.session).catch(() => false);
    if (released || this.stream !== stream) return;
    this.restart();
  }

  private async hide(): Promise<void> {
    this.dropStream();
    const off = await this.doors.isScreenOff();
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

  // Asking instead of listening

  private poll(): void {
    this.patch({ transport: 'poll' });
    this.poller ??= startPoller(
      () => this.ask(),
      () => this.pollDelay(),
    );
  }

  private async ask(): Promise<void> {
    const since = Date.now();
    const polling = () => !this.gone && this.view.get().transport === 'poll';
    try {
      const log = await this.doors.fetchLog(this.session);
      const at = Date.now();
      if (!polling()) return;
      this.snapshotAt = at;
      this.change((view) => ({ ...view, ...foldSnapshot(view, log, { at, latency: at - since }, false) }));
    } catch (error) {
      if (polling()) this.refused(error, true);
    }
  }

  private pollDelay(): number {
    const { missing, live, working, approval, awaiting, pending } = this.view.get();
    if (missing) return 3_000;
    if (live) return 1_000;
    if (working || approval) return 2_000;
    const quiet = Date.now() - this.activeAt;
    return quiet < 20_000 || (quiet < 180_000 && (awaiting || pending)) ? 1_000 : 15_000;
  }

  /** Asks at once, where the thread is asked for and not followed. */
  refresh(): void {
    this.poller?.runNow();
  }

  // What the user does

  /** Shows a text as being sent. Its outcome is told to the thread's pending sends, whether or not this view is left. */
  sending(text: string): string {
    const id = addSend(this.session, text, this.view.get().messages);
    this.patch({ awaiting: true });
    this.markActive();
    this.refresh();
    return id;
  }

  sent(): void {
    this.markActive();
    this.refresh();
  }

  failed(id: string, error: string, untaken = false): void {
    markFailed(this.session, id, error, untaken);
    this.patch({ awaiting: false });
  }

  markRetracted(id: string): void {
    this.change((view) => ({ ...view, retracted: new Set([...view.retracted, id]), awaiting: false }));
    this.markActive();
  }

  setApproval(approval: Approval | null): void {
    this.patch({ approval });
    this.markActive();
  }

  // Loading more

  /** Loads the page before the first loaded message. False when it brought nothing. */
  async loadEarlier(): Promise<boolean> {
    const { earlier, older, messages, stale } = this.view.get();
    if (earlier.loading || !older || !messages.length || stale) return false;
    this.patch({ earlier: { loading: true, error: '' } });
    try {
      const count = await this.prepend(earlierPage);
      this.patch({ earlier: { loading: false, error: '' } });
      return count > 0;
    } catch (error) {
      this.patch({ earlier: { loading: false, error: errorText(error) } });
      return false;
    }
  }

  /** Puts the page before the first loaded message in front. Answers how many messages the page held. */
  private async prepend(limit: number): Promise<number> {
    const first = this.view.get().messages[0];
    if (!first) return 0;
    const page = await fetchEarlierMessages(this.session, first.id, limit);
    const fetched = readMessages(page.messages);
    this.change((view) => {
      const messages = prependMessages(view.messages, fetched);
      // A page that brings nothing new would be asked for again and again.
      return { ...view, messages, older: Boolean(page.older) && messages !== view.messages };
    });
    return fetched.length;
  }

  private isLoaded = (id: string) => this.view.get().messages.some((message) => message.id === id);

  private async pageBackUntil(found: () => boolean): Promise<void> {
    for (let page = 0; page < jumpPages && !found(); page += 1) {
      const { older, messages } = this.view.get();
      if (!older || !messages.length || !(await this.prepend(jumpPage))) return;
      await sleep(jumpPauseMs);
    }
  }

  /** Waits up to 10 s for the thread itself; false when it does not come. */
  private async settled(): Promise<boolean> {
    const ready = () => this.view.get().loaded && !this.view.get().stale;
    for (let tries = 0; tries < 40 && !ready(); tries += 1) await sleep(250);
    return ready();
  }

  /** Brings a message onto the page. Answers the id to show: its own, or that of the last message of its time. */
  async loadAround(id: string, time: number | null): Promise<string | null> {
    if (this.isLoaded(id)) return id;
    try {
      const page = await this.doors.fetchLog(this.session, {}, { around: id, limit: earlierPage });
      const found = Boolean((page.around as Answer | undefined)?.found);
      const messages = readMessages(page.messages);
      if (found && !page.newer && messages.length) {
        const older = Boolean(page.older);
        this.change((view) => ({
          ...view,
          messages: mergeAround(view.messages, messages),
          older,
          loaded: true,
          stale: false,
        }));
        return id;
      }
      if (!(await this.settled())) return null;
      if (found) {
        await this.pageBackUntil(() => this.isLoaded(id));
        return this.isLoaded(id) ? id : null;
      }
      if (time === null) return null;
      await this.pageBackUntil(() => (this.view.get().messages[0]?.at ?? 0) <= time);
      return messageAtOrBefore(this.view.get().messages, time)?.id ?? null;
    } catch {
      return null;
    }
  }

  /** Brings the message of a spoken reply onto the page, with the timing of its sentences. False when it has none. */
  async loadTurn(turn: SpokenTurn): Promise<boolean> {
    const isTurn = ({ spoken }: ServerMessage) =>
      Boolean(spoken) &&
      (turn.id !== undefined && spoken?.id !== undefined
        ? spoken.id === turn.id
        : Math.abs((spoken?.at ?? 0) - turn.at) < 0.01);
    const hasTiming = (message?: ServerMessage) =>
      Boolean(message?.spoken?.live?.sentences?.length || message?.spoken?.timeline?.sentences?.length);
    const find = () => this.view.get().messages.find(isTurn);
    const limit = turn.id === undefined ? turn.at - 3_600 : Number.NEGATIVE_INFINITY;
    if (!this.view.get().loaded || this.view.get().stale) return false;
    try {
      for (let page = 0; page < turnPages && !find(); page += 1) {
        const { older, messages } = this.view.get();
        if (!older || (messages[0]?.at ?? 0) <= limit) break;
        if (!(await this.prepend(turnPage))) return false;
      }
      const message = find();
      if (!message || hasTiming(message)) return Boolean(message);
      const page = await this.doors.fetchLog(this.session, {}, { around: message.id, limit: 3 });
      const spoken = readMessages(page.messages).find(isTurn)?.spoken;
      if (!spoken) return false;
      this.change((view) => ({
        ...view,
        messages: view.messages.map((known) => (known.id === message.id ? { ...known, spoken } : known)),
      }));
      return hasTiming({ ...message, spoken });
    } catch {
      return false;
    }
  }
}
