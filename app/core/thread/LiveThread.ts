import { retractMessage, unsendMessage } from '~/core/api/conversations/conversations';
import {
  type CachedThread,
  cachedThreadNow,
  cacheThread,
  dropCachedThread,
  loadCachedThread,
} from '~/core/cache/threads';
import { errorText, statusOf } from '~/core/model/apiError';
import { hasShellResult, messageSignature, messageText } from '~/core/model/messages';
import { type Approval, readMessages, type ServerMessage } from '~/core/model/messageTypes';
import type { ThreadStreamEvent } from '~/core/net/events';
import { threadPath } from '~/core/net/links/threadLinks';
import { inServerTime } from '~/core/net/routing/serverClock';
import { serverOf } from '~/core/net/routing/threadServers';
import { sameServersCheck } from '~/core/servers/serverStore';
import { boxOf } from '~/core/sessions/drafts/box';
import { answered, askedNow, isAnswered, noteListed } from '~/core/sessions/reads/answered';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { changedFields, patchCachedSession } from '~/core/sessions/rows/rowChanges';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { noteNextTurn, noteRest } from '~/core/sessions/seen/seen';
import { findEchoes, isFinished, pruneSends, sendMatchesText, userSends } from '~/core/sessions/sends/echoes';
import {
  addSend,
  awaitsReply,
  loadPendingSends,
  type Outgoing,
  onSendOutcome,
  pendingSends,
  type SendContext,
  takeEchoes,
} from '~/core/sessions/sends/sends';
import { translate } from '~/i18n/runtime';
import { tellFailure } from '~/lib/async/lateFailure';
import { isPageVisible } from '~/lib/dom/visibility';
import { createStore, type Store } from '~/lib/store';
import { noteQuestion } from './answers';
import { type ThreadHistory, threadHistory } from './history';
import {
  endStop,
  hasBegun,
  hasEnded,
  isAtWork,
  isReplyDue,
  isStopping,
  noReplies,
  noReplyIn,
  ReplyWatch,
  setNoReply,
} from './replyDue';
import { type Arrival, foldEvent, foldSnapshot, initialThreadState, type ThreadContent } from './state';
import { streamIdleMs, ThreadConnection, type ThreadDeps, type ThreadLog, threadDeps } from './ThreadConnection';
import { takeBackUnseen } from './takeBack';

const threadCacheDelayMs = 2_000;

const threadPollMissingMs = 3_000;
const threadPollLiveMs = 1_000;
const threadPollBusyMs = 2_000;
const threadPollQuietMs = 15_000;
/** For this long after a change the thread is polled fast; longer while a reply is due. */
const threadRecentChangeMs = 20_000;
const threadAwaitChangeMs = 180_000;

const cachedThreadState = ({ messages, older }: CachedThread) => ({ messages, older, loaded: true, stale: true });

/**
 * Keeps the content of one open thread up to date: from the cache first, then with what its connection brings. It lives as long
 * as the view that shows the thread.
 */
export class LiveThread {
  readonly view: Store<ThreadContent>;
  /** Loads messages beyond those that the server pushes. */
  readonly history: ThreadHistory;

  private readonly connection: ThreadConnection;
  private cacheTimer: ReturnType<typeof setTimeout> | undefined;
  private isStillWanted = () => true;
  private signature = '';
  /** The id of the user's newest message; undefined until the messages are known. */
  private lastWritten: string | undefined;
  private activeAt = 0;
  /** What the thread asks, as the server said last; undefined before that. */
  private asked?: Approval | null;
  private readonly reply = new ReplyWatch(() => {
    setNoReply(this.session, this.view.get(), 'idle');
    this.patch({ awaiting: false });
  });
  private unsubscribe: (() => void)[] = [];

  constructor(
    readonly session: string,
    deps: ThreadDeps = threadDeps,
  ) {
    const cached = cachedThreadNow(session);
    this.view = createStore<ThreadContent>({
      ...initialThreadState,
      ...(cached?.messages.length ? cachedThreadState(cached) : {}),
      transport: 'connecting',
      earlier: { loading: false, error: '' },
      retracted: new Set(),
      unsent: new Set(),
      awaiting: loadPendingSends(session).some(awaitsReply),
      noReply: null,
    });
    this.history = threadHistory(session, this.view, (next) => this.change(next), deps.fetchLog);
    this.connection = new ThreadConnection(session, deps, {
      onReachable: (isReachable) => (isReachable ? this.reply.wake() : this.reply.rest()),
      onEvent: (event, arrival) => this.take(event, arrival),
      onPolling: () => this.patch({ transport: 'poll' }),
      onLog: (log, arrival) => this.takeLog(log, arrival),
      onRefused: (error, fromPoll) => this.refused(error, fromPoll),
      pollDelay: () => this.pollDelay(),
    });
  }

  /** Starts following the thread. Returns a function that stops it. */
  start(): () => void {
    this.isStillWanted = sameServersCheck();
    void this.fillFromCache();
    this.unsubscribe = [
      answered.subscribe(() => this.noteAnswers()),
      noReplies.subscribe(() => this.lookAgain()),
      pendingSends(this.session).subscribe(() => this.lookAgain()),
      onSendOutcome(this.session, (outcome) => outcome === 'accepted' && this.noteAccepted()),
    ];
    this.connection.start();
    return () => this.end();
  }

  private end(): void {
    for (const stop of this.unsubscribe) stop();
    this.connection.end();
    if (this.cacheTimer !== undefined) this.writeCache();
    if (!isRoom(knownSession(this.session))) return;
    const { session } = this;
    for (const { id, text, takenBack } of loadPendingSends(session)) {
      if (!takenBack) continue;
      takeBackUnseen(session, id, serverOf(session)).catch((error) => {
        const why = new Error(translate('composer.chipUndoFailed', { why: errorText(error) }));
        tellFailure(why, { path: threadPath(session), title: '', tried: text });
      });
    }
  }

  private async fillFromCache(): Promise<void> {
    if (this.view.get().loaded) return;
    const cached = await loadCachedThread(this.session);
    if (!cached?.messages.length || this.view.get().loaded) return;
    this.patch(cachedThreadState(cached));
  }

  private patch(change: Partial<ThreadContent>): void {
    this.change((view) => ({ ...view, ...change }));
  }

  /** Applies what is known outside the view: the user's answers, what is being sent, and why no reply is due. */
  private lookAgain(): void {
    this.change((view) => view);
  }

  /** Every state change goes through here, so that the effects of new messages apply immediately. */
  private change(next: (view: ThreadContent) => ThreadContent): void {
    const before = this.view.get();
    const changed = next(before);
    if (changed.noReply && hasBegun(before, changed)) setNoReply(this.session, changed, null);
    const approval = askedNow(this.session, this.asked);
    const noReply = noReplyIn(this.session, changed);
    const isSame = changed.approval === approval && changed.noReply === noReply;
    const after = isSame ? changed : { ...changed, approval, noReply };
    this.view.set(after);
    // The thread has told the name that was set here, and now a newer one.
    if (after.title !== before.title && changedFields(this.session).title === before.title)
      patchCachedSession(this.session, { title: after.title });
    if (this.asked !== undefined) noteQuestion(this.session, after.approval);
    if (after.messages !== before.messages || after.stale !== before.stale) this.noteMessages(after);
    // A question is an answer, too.
    if (after.awaiting && (after.approval !== null || this.hasReply())) this.patch({ awaiting: false });
    this.noteEnd(before);
    const isLeaving = loadPendingSends(this.session).some((send) => send.state === 'sending' && !send.waitsFor);
    this.reply.look(this.view.get(), isLeaving);
  }

  /** Whoever sees the thread at rest has seen how its last turn ended. */
  private noteEnd(before: ThreadContent): void {
    const view = this.view.get();
    const isAtRest = !isAtWork(view) && !view.awaiting && !isReplyDue(view) && !view.approval;
    // After an answer, the agent may not have begun yet. Only the stream tells of one that has nothing to do.
    const isEnd = hasEnded(before, view)
      ? before.transport === view.transport
      : view.transport === 'stream' && !isAnswered(this.session);
    // A message that has just left changes nothing: a list may still tell of the turn before.
    if (isAtWork(view) || view.approval) noteRest(this.session, false);
    else if (isAtRest && isEnd && isPageVisible()) noteRest(this.session, true);
  }

  /** Whether the last message is a reply, and no send is still pending. */
  private hasReply(): boolean {
    const { messages } = this.view.get();
    const last = messages.at(-1);
    if (!last || last.turn?.running || (last.role === 'user' && !hasShellResult(last))) return false;
    return !pruneSends(loadPendingSends(this.session), messages).some(awaitsReply);
  }

  /** The user may have answered on another page. What was asked for before that is out of date. */
  private noteAnswers(): void {
    if (askedNow(this.session, this.asked) === this.view.get().approval) return;
    this.lookAgain();
    this.markActive();
    this.refresh();
  }

  /** Notes what the server says that the thread asks. */
  private hear(view: ThreadContent): ThreadContent {
    this.asked = view.approval;
    if (view.approval) noteListed(this.session, view.approval);
    return view;
  }

  private noteAccepted(): void {
    this.reply.begin();
    this.lookAgain();
    this.connection.expectNews(() => {
      const awaited = loadPendingSends(this.session).filter(awaitsReply);
      if (!awaited.length) return undefined;
      return ({ messages }) => pruneSends(awaited, readMessages(messages)).length < awaited.length;
    });
  }

  private noteMessages({ messages, older, stale }: ThreadContent): void {
    if (stale) return;
    const signature = messageSignature(messages);
    if (signature !== this.signature) this.markActive();
    this.signature = signature;

    const written = messages.findLast(({ role }) => role === 'user');
    if (written && written.id !== this.lastWritten) this.settleDraft(messages, written);
    for (const arrived of takeEchoes(this.session, messages, older)) void this.takeBack(arrived);
    this.lastWritten = written?.id ?? '';
    this.cacheTimer ??= setTimeout(() => this.writeCache(), threadCacheDelayMs);
  }

  /** Another device may have sent what still stands here. */
  private settleDraft(messages: ServerMessage[], written: ServerMessage): void {
    const isNews = this.lastWritten !== undefined;
    const echoes = findEchoes(loadPendingSends(this.session), messages);
    if ([...echoes.values()].some(({ id }) => id === written.id)) return;
    const own = userSends(isNews ? [written] : messages);
    // What was written after a message is a new one, even with the same words. And once the thread is open, the user may be
    // writing something else that begins alike.
    const isSent = (text: string, at: number) =>
      own.some((sent) =>
        isNews
          ? sendMatchesText(sent, text)
          : inServerTime(this.session, at) < sent.at && (sendMatchesText(sent, text) || isFinished(text, sent)),
      );
    void boxOf(this.session).dropSent(isSent);
  }

  private writeCache(): void {
    clearTimeout(this.cacheTimer);
    this.cacheTimer = undefined;
    const { messages, older, stale } = this.view.get();
    // After signing out, a thread that is still open must not be stored again.
    if (!stale && messages.length && this.isStillWanted()) void cacheThread(this.session, messages, older);
  }

  private markActive(): void {
    this.activeAt = Date.now();
  }

  // What the connection brings

  private take({ type, data }: ThreadStreamEvent, arrival: Arrival): void {
    if (type === 'working' || type === 'approval') this.markActive();
    this.change((view) => {
      const told = { ...view, ...foldEvent(view, type, data, arrival) };
      if (type === 'snapshot') told.transport = 'stream';
      return type === 'snapshot' || type === 'approval' ? this.hear(told) : told;
    });
  }

  private takeLog(log: ThreadLog, arrival: Arrival): void {
    const wasAway = this.view.get().error !== '';
    this.change((view) => this.hear({ ...view, ...foldSnapshot(view, log, arrival, false) }));
    // The server is back, and only its stream tells whether the agent still works.
    if (wasAway) void this.connection.follow();
  }

  /** Handles the statuses that describe the thread itself. Other stream failures just cause a reconnect. */
  private refused(error: unknown, fromPoll: boolean): void {
    const status = statusOf(error);
    if (status === 404) this.patch({ missing: true, loaded: true, error: '' });
    else if (status === 423) this.seal();
    else if (fromPoll || status === 401) this.patch({ error: errorText(error), loaded: true });
  }

  /** A sealed thread is kept encrypted on its server: its words must not stay on this device either. */
  private seal(): void {
    this.patch({ sealed: true, loaded: true, messages: [], error: '', stale: false });
    clearTimeout(this.cacheTimer);
    this.cacheTimer = undefined;
    void dropCachedThread(this.session);
  }

  /** Reads the thread anew at once, as when it has moved to another server or the user tries again. */
  restart(): void {
    this.connection.restart();
  }

  private pollDelay(): number {
    const { missing, live, working, approval, awaiting, pending } = this.view.get();
    if (missing) return threadPollMissingMs;
    if (live) return threadPollLiveMs;
    if (working || approval) return threadPollBusyMs;
    const fastForMs = awaiting || pending ? threadAwaitChangeMs : threadRecentChangeMs;
    return Date.now() - this.activeAt < fastForMs ? threadPollLiveMs : threadPollQuietMs;
  }

  /** Asks for what is new, unless the stream tells it by itself. */
  refresh(): void {
    this.connection.refresh();
  }

  // User actions

  /** Shows a message as being sent. Its outcome goes to the thread's pending sends, even if this view unmounts. */
  sending(outgoing: Outgoing, context?: Pick<SendContext, 'fromBox' | 'replaces'>): string {
    const isBehind = Date.now() - this.connection.lastHeardAt > streamIdleMs;
    const isIdle = this.view.get().state === 'waiting';
    const id = addSend(this.session, outgoing, { ...context, messages: this.view.get().messages, isBehind, isIdle });
    // While the agent still stops, the end to come is that of the stopped turn.
    if (!isStopping(this.view.get())) endStop(this.session);
    noteNextTurn(this.session);
    this.patch({ awaiting: true });
    this.markActive();
    this.refresh();
    return id;
  }

  /** No reply is due to a message that the server keeps back. */
  sent(isKeptBack = false): void {
    if (isKeptBack) this.patch({ awaiting: false });
    this.markActive();
    this.refresh();
  }

  /** The agent doesn't get the newest message, but may still have an earlier one to answer. */
  failed(): void {
    this.patch({ awaiting: loadPendingSends(this.session).some(awaitsReply) });
  }

  /** Shows that the user stops the agent. Returns a function that takes it back. */
  stopping(): () => void {
    const { awaiting } = this.view.get();
    setNoReply(this.session, this.view.get(), 'stopped');
    this.patch({ awaiting: false });
    return () => {
      setNoReply(this.session, this.view.get(), null);
      this.patch({ awaiting });
    };
  }

  /** Marks a message as taken back. */
  markRetracted(id: string | undefined): void {
    if (id) this.change((view) => ({ ...view, retracted: new Set([...view.retracted, id]) }));
    this.noteTakenBack();
  }

  noteTakenBack(): void {
    this.failed();
    this.markActive();
  }

  /** A message that the user had taken back has arrived all the same. If this fails, it shows as any other. */
  private async takeBack(arrived: ServerMessage): Promise<void> {
    const { session } = this;
    const { id, retracted } = arrived;
    if (retracted) return;
    try {
      if (isRoom(knownSession(session))) {
        await unsendMessage({ session, id });
        this.markUnsent(id);
      } else {
        await retractMessage({ session, id, text: messageText(arrived) });
        this.markRetracted(id);
      }
    } catch {
      // Its own key takes it back.
    }
  }

  /** Removes a message that was deleted for everyone. */
  markUnsent(id: string): void {
    this.change((view) => ({ ...view, unsent: new Set([...view.unsent, id]) }));
  }
}
