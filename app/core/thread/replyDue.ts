import { hasShellResult } from './messages';
import type { ThreadContent } from './state';

/** Whether the last message awaits a reply that has not started. */
export function isReplyDue(view: ThreadContent): boolean {
  const last = view.messages.at(-1);
  const takenBack = Boolean(last && (last.retracted || view.retracted.has(last.id)));
  if (view.unanswered) return false;
  if (view.transport === 'poll' || view.state === null) return view.pending && !takenBack;
  if (view.sessionLive === false || view.stale) return false;
  // None is due to what the server still keeps back.
  return last?.role === 'user' && !last.held && !takenBack && !hasShellResult(last);
}

/** For this long, a state may be that of the turn before, or the agent may be about to go on. */
const settleMs = 4_000;
/** An agent that has not begun by then has died, or the page has missed its work. */
const longestStartMs = 20_000;

/** Notices turns that end without a word, because the agent died or was stopped, or its server restarted. */
export class TurnWatch {
  private hasWorked = false;
  private about = '';
  private timer?: ReturnType<typeof setTimeout>;

  constructor(private readonly onUnanswered: () => void) {}

  /** Call it when the user has sent something. */
  begin(): void {
    this.hasWorked = false;
    this.stop();
  }

  /** `age` is that of the last message, in ms. */
  look(view: ThreadContent, age = 0): void {
    const { state, sessionLive, messages } = view;
    if (state === 'working' || view.working) this.hasWorked = true;
    const isOver = state === 'ended' || sessionLive === false || state === 'waiting';
    const isDue = !view.stale && (view.awaiting || isReplyDue(view));
    const about = isDue && isOver ? `${state} ${this.hasWorked} ${messages.at(-1)?.id}` : '';
    if (about === this.about) return;
    this.stop();
    this.about = about;
    const wait = state === 'waiting' && !this.hasWorked ? Math.max(settleMs, longestStartMs - age) : settleMs;
    if (about) this.timer = setTimeout(this.onUnanswered, wait);
  }

  stop(): void {
    clearTimeout(this.timer);
    this.about = '';
  }
}
