import { hasShellResult } from './messages';
import type { ServerMessage } from './messageTypes';
import type { ThreadContent } from './state';

const isTakenBack = ({ retracted }: ThreadContent, last?: ServerMessage) =>
  Boolean(last && (last.retracted || retracted.has(last.id)));

/** Whether the last message is one to the agent without a reply. None is due to what the server still keeps back. */
function lacksReply(view: ThreadContent): boolean {
  const last = view.messages.at(-1);
  return last?.role === 'user' && !last.held && !isTakenBack(view, last) && !hasShellResult(last) && !view.handedTo;
}

/** Only the stream tells what the agent does. Without one in the thread, it tells of none. */
const knowsAgent = ({ transport, state }: ThreadContent) => transport !== 'poll' && state !== null;

/** Whether the last message awaits a reply that has not started. */
export function isReplyDue(view: ThreadContent): boolean {
  if (view.unanswered) return false;
  if (!knowsAgent(view)) return view.pending && !isTakenBack(view, view.messages.at(-1));
  return view.sessionLive !== false && !view.stale && lacksReply(view);
}

/** For this long, a state may be that of the turn before, or the agent may be about to go on. */
const settleMs = 4_000;
/** An agent that has not begun by then has died, or the page has missed its work. */
const longestStartMs = 60_000;

/** Notices turns that end without a word, because the agent died or was stopped, or its server restarted. */
export class TurnWatch {
  private hasWorked = false;
  private about = '';
  /** The message that got no answer. */
  private unanswered?: string;
  private timer?: ReturnType<typeof setTimeout>;

  /** `onChange` gets whether the last message stays without an answer. */
  constructor(private readonly onChange: (unanswered: boolean) => void) {}

  /** Call it when the user has sent something. */
  begin(): void {
    this.hasWorked = false;
    this.stop();
  }

  /** `age` is that of the last message, in ms. Nothing is due while the thread doesn't show what was sent. */
  look(view: ThreadContent, age = 0, isOnItsWay = false): void {
    const { state, sessionLive, messages } = view;
    const last = messages.at(-1)?.id;
    if (state === 'working' || view.working) this.hasWorked = true;
    if (view.unanswered && (state === 'working' || last !== this.unanswered)) {
      this.onChange(false);
      return;
    }
    const isOver = state === 'ended' || sessionLive === false || state === 'waiting';
    const isDue = view.awaiting || isReplyDue(view) || (knowsAgent(view) && !view.unanswered && lacksReply(view));
    const about = isDue && isOver && !view.stale && !isOnItsWay ? `${state} ${this.hasWorked} ${last}` : '';
    if (about === this.about) return;
    this.stop();
    this.about = about;
    const wait = state === 'waiting' && !this.hasWorked ? Math.max(settleMs, longestStartMs - age) : settleMs;
    if (!about) return;
    this.timer = setTimeout(() => {
      this.unanswered = last;
      this.onChange(true);
    }, wait);
  }

  stop(): void {
    clearTimeout(this.timer);
    this.about = '';
  }
}
