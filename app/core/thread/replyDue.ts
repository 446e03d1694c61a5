import { hasShellResult } from './messages';
import type { ThreadContent } from './state';

/** Only the stream tells what the agent does. Without one in the thread, it tells of none. */
const knowsAgent = ({ transport, state }: ThreadContent) => transport !== 'poll' && state !== null;

/** Whether the last message awaits a reply that has not started. */
export function isReplyDue(view: ThreadContent): boolean {
  const { messages, retracted, noReply, handedTo } = view;
  const last = messages.at(-1);
  if (noReply || last?.retracted || (last && retracted.has(last.id))) return false;
  if (!knowsAgent(view)) return view.pending;
  // None is due to what the server still keeps back.
  const lacksReply = last?.role === 'user' && !last.held && !hasShellResult(last) && !handedTo;
  return lacksReply && view.sessionLive !== false && !view.stale;
}

/** Whether the server says that the agent is at work, or about to be. */
function isAtWork(view: ThreadContent): boolean {
  if (view.working) return true;
  // Without the stream, its last word on the agent is out of date.
  return knowsAgent(view) ? view.state === 'working' || Boolean(view.background?.agents) : view.pending;
}

/** The user has stopped the agent, and it has not stopped yet. */
export const isStopping = (view: ThreadContent) => view.noReply === 'stopped' && isAtWork(view);

/** A reply is due again once the agent begins anew, or another message has come. */
export function withReplyDue(before: ThreadContent, after: ThreadContent): ThreadContent {
  if (!after.noReply) return after;
  const hasBegun = isAtWork(after) && !isAtWork(before);
  const hasNews = after.noReply !== 'stopped' && after.messages.at(-1)?.id !== before.messages.at(-1)?.id;
  return hasBegun || hasNews ? { ...after, noReply: null } : after;
}

/** An agent may need so long to begin, as where its terminal has to start first. */
const longestStartMs = 120_000;
/** After an earlier message it takes up the next one sooner, if its reply wasn't for both. */
const longestTakeUpMs = 45_000;
/** It may stand still for so long between two steps. */
const longestPauseMs = 30_000;

/** Notices when no reply comes, because the agent has died, or never began. */
export class ReplyWatch {
  private isResting = true;
  private wasAtWork = false;
  /** A message was accepted, and has no reply yet. */
  private isAwaited = false;
  /** So many turns have to begin until the agent is at the last message. */
  private toBegin = 1;
  /** It had something else to do when that was accepted. */
  private wasBusy = false;
  private wait = 0;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly onSilence: () => void) {}

  /** Call it when the server has accepted a message. */
  begin(): void {
    this.toBegin = this.isAwaited ? this.toBegin + 1 : 1;
    this.wasBusy = this.wasAtWork || this.toBegin > 1;
    this.isAwaited = true;
    this.waitFor(0);
  }

  /** The agent still has to take up the last message after an earlier one. */
  get isBusy(): boolean {
    return this.wasBusy && this.toBegin > 0;
  }

  /** Nothing is heard of the thread, so its silence means nothing. */
  rest(): void {
    this.isResting = true;
    this.isAwaited = this.wasBusy = false;
    this.toBegin = 1;
    this.waitFor(0);
  }

  /** The server tells of the thread again. */
  wake(): void {
    this.isResting = false;
  }

  /** `isLeaving`: a message is on its way to the server. */
  look(view: ThreadContent, isLeaving: boolean): void {
    const works = isAtWork(view);
    if (works && !this.wasAtWork) this.toBegin = Math.max(0, this.toBegin - 1);
    this.wasAtWork = works;
    this.isAwaited &&= view.awaiting;
    const isHeldUp = works || isLeaving || view.state === 'approval' || view.approval || view.quota;
    const isDue = !this.isResting && !isHeldUp && (view.awaiting || isReplyDue(view));
    const longestMs = this.toBegin === 0 ? longestPauseMs : this.wasBusy ? longestTakeUpMs : longestStartMs;
    this.waitFor(isDue ? longestMs : 0);
  }

  private waitFor(ms: number): void {
    if (ms === this.wait) return;
    clearTimeout(this.timer);
    this.wait = ms;
    if (ms) this.timer = setTimeout(this.onSilence, ms);
  }
}
