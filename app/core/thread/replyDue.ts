import * as v from 'valibot';
import { hasShellResult } from '~/core/model/messages';
import type { ServerMessage } from '~/core/model/messageTypes';
import { serverTime } from '~/core/net/routing/serverClock';
import { number, validEntries } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { nowSeconds } from '~/lib/time';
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
export function isAtWork(view: ThreadContent): boolean {
  if (view.working) return true;
  // Without the stream, its last word on the agent is out of date.
  return knowsAgent(view) ? view.state === 'working' || Boolean(view.background?.agents) : view.pending;
}

/** The user has stopped the agent, and it has not stopped yet. */
export const isStopping = (view: ThreadContent) => view.noReply === 'stopped' && isAtWork(view);

/** The reply is being written, as far as the last message tells. */
export const isBeingWritten = ({ messages, stale, sessionLive, noReply }: ThreadContent) =>
  !stale && !noReply && sessionLive !== false && Boolean(messages.at(-1)?.turn?.running);

const settled = v.object({
  /** The user's last message; empty if there was none. */
  to: v.string(),
  why: v.picklist(['stopped', 'idle']),
  /** In seconds. */
  at: number,
});
type Settled = v.InferOutput<typeof settled>;

/** Why no reply is due to the last message in a thread, as all tabs know. Another message ends that. */
export const noReplies = storedStore('mivora.chat.noReplies', validEntries(settled), {});
const mostNoReplies = 50;

const lastWritten = (messages: ServerMessage[]) => messages.findLast(({ role }) => role === 'user');

export function setNoReply(session: string, { messages }: ThreadContent, why: Settled['why'] | null): void {
  noReplies.set((all) => {
    const others = Object.entries(all).filter(([other]) => other !== session);
    if (!why) return others.length < Object.keys(all).length ? Object.fromEntries(others) : all;
    const entry = [session, { to: lastWritten(messages)?.id ?? '', why, at: nowSeconds() }] as const;
    return Object.fromEntries([...others.slice(1 - mostNoReplies), entry]);
  });
}

/** An agent may need so long to stop, and a list to tell of it, in seconds. */
const longestStop = 60;

/** Whether the user's Stop explains why a thread's turn has ended. */
export function hasJustStopped(session: string): boolean {
  const known = noReplies.get()[session];
  return known?.why === 'stopped' && Math.abs(nowSeconds() - known.at) < longestStop;
}

/** A Stop explains the end of one turn: how the next one ends is news. Still, no reply is due to what was stopped. */
export const endStop = (session: string) =>
  noReplies.set((all) => {
    const known = all[session];
    return known ? { ...all, [session]: { ...known, at: known.at - longestStop } } : all;
  });

export function noReplyIn(session: string, view: ThreadContent): Settled['why'] | null {
  const known = noReplies.get()[session];
  const last = lastWritten(view.messages);
  if (known && known.to === (last?.id ?? '')) return known.why;
  const isOld = last !== undefined && serverTime(session) - last.at * 1_000 > longestStartMs;
  return isOld && !view.awaiting && !isAtWork(view) ? 'idle' : null;
}

/** Whether the agent has just begun. What was settled before no longer counts then. */
export const hasBegun = (before: ThreadContent, after: ThreadContent) => isAtWork(after) && !isAtWork(before);
export const hasEnded = (before: ThreadContent, after: ThreadContent) => hasBegun(after, before);

/** An agent may need so long to begin, as where its terminal has to start first. */
const longestStartMs = 120_000;
/** It may stand still for so long between two steps. */
const longestPauseMs = 30_000;

/** Notices when no reply comes any more, because the agent has answered already, has died, or never began. */
export class ReplyWatch {
  private isResting = true;
  /** The agent has worked since the last message was accepted. */
  private hasWorked = false;
  private newest?: ServerMessage;
  private wait = 0;
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly onSilence: () => void) {}

  /** Call it when the server has accepted a message. */
  begin(): void {
    this.hasWorked = false;
    this.waitFor(0);
  }

  /** Nothing is heard of the thread, so its silence means nothing. */
  rest(): void {
    this.isResting = true;
    this.waitFor(0);
  }

  /** The server tells of the thread again. */
  wake(): void {
    this.isResting = false;
  }

  /** `isLeaving`: a message is on its way to the server. */
  look(view: ThreadContent, isLeaving: boolean): void {
    const works = isAtWork(view);
    this.hasWorked ||= works;
    const newest = view.messages.at(-1);
    if (newest !== this.newest) this.waitFor(0);
    this.newest = newest;
    const isHeldUp = works || isLeaving || view.state === 'approval' || view.approval || view.quota;
    const isDue = !this.isResting && !isHeldUp && (view.awaiting || isReplyDue(view) || isBeingWritten(view));
    this.waitFor(isDue ? (this.hasWorked ? longestPauseMs : longestStartMs) : 0);
  }

  private waitFor(ms: number): void {
    if (ms === this.wait) return;
    clearTimeout(this.timer);
    this.wait = ms;
    if (ms) this.timer = setTimeout(this.onSilence, ms);
  }
}
