import { nowSeconds } from '~/lib/time';
import type { Json } from './http/answers';
import { Feed } from './http/Feed';
import type { StandIn } from './StandIn';

export interface SampleMessage extends Json {
  id: string;
  role: 'user' | 'assistant';
  at: number;
  parts: Json[];
}

/** What an agent does in one turn. */
export interface Turn {
  /** The parts of its message before the words, such as tool calls. */
  work?: Json[];
  text: string;
}

const usualSteps = ['Reading your message', 'Writing a reply'];

let lastId = 0;

export const message = (role: SampleMessage['role'], text: string, more: Json = {}): SampleMessage => {
  lastId += 1;
  return {
    id: `m${lastId}`,
    role,
    at: nowSeconds(),
    parts: [{ type: 'text', text }],
    spoken: null,
    turn: { running: false },
    ...more,
  };
};

/** One conversation of the stand-in: its data, and the feed of its events. */
export class SampleThread extends Feed {
  state = 'waiting';
  working: Json | null = null;
  approval: Json | null = null;
  /** Each answer brings up the next of these. */
  queuedApprovals: Json[] = [];
  /** Extra fields of its log and snapshot, such as suggestions or the members of a room. */
  more: Json = {};
  draft = { text: '', at: 0 };
  /** Messages that it has taken and doesn't show yet. */
  accepted: { text: string }[] = [];
  /** The number of replies that nobody has heard yet. */
  unheard = 0;
  /** A locked phone keeps it open. */
  pocketed = false;
  sealed = false;
  missing = false;
  /** What the agent replies to a message. */
  replyTo = (text: string) => `You said: ${text}`;
  /** What the agent does once all its questions are answered. Without it, it waits for a message. */
  afterAnswer?: (answer: Json) => Turn;
  /** Set by the server that the thread is added to. */
  onReply: (reply: SampleMessage) => void = () => {};
  /** Raised by every new or stopped turn, which ends the one that is running. */
  private turn = 0;

  constructor(
    readonly row: Json & { session: string; title: string; live: boolean; at: number },
    public messages: SampleMessage[] = [],
  ) {
    super();
  }

  log({ before, around, limit = 60 }: { before?: string; around?: string; limit?: number } = {}): Json {
    const at = this.messages.findIndex(({ id }) => id === (before ?? around));
    let end = this.messages.length;
    if (at >= 0) end = before ? at : at + Math.ceil(limit / 2);
    const start = Math.max(0, end - limit);
    const messages = this.messages.slice(start, end);
    return {
      session: this.row.session,
      lines: [],
      messages,
      older: start > 0,
      ...(around ? { around: { found: at >= 0 }, newer: end < this.messages.length } : {}),
      pending: this.state === 'working',
      working: this.working && { ...this.working, server_time: nowSeconds() },
      approval: this.approval,
      suggestion: '',
      suggestions: [],
      actions: [],
      recap: this.row.recap ?? null,
      title: this.row.title,
      project: this.row.project ?? null,
      cwd: this.row.cwd ?? null,
      ...this.more,
    };
  }

  /** A chat with people has no agent that would owe the user's last message a reply. */
  private get hasAgent(): boolean {
    return this.row.harness !== 'matrix';
  }

  private get status(): Json {
    const { background = null } = this.more;
    return { state: this.hasAgent ? this.state : null, live: this.row.live && this.hasAgent, background };
  }

  snapshot = (): Json => ({
    ...this.status,
    pane: null,
    resumable: true,
    agents: { running: 0, total: 0 },
    quota: null,
    move_pending: null,
    move_failed: null,
    context: null,
    git: null,
    delegate: null,
    quick: { handed_to: null },
    ...this.log(),
  });

  /** Adds a message, or replaces the one with the same id. */
  say(next: SampleMessage): SampleMessage {
    const at = this.messages.findIndex(({ id }) => id === next.id);
    if (at < 0) this.messages.push(next);
    else this.messages[at] = next;
    this.row.at = next.at;
    this.push('message', { op: at < 0 ? 'append' : 'replace', message: next });
    return next;
  }

  setState(state: string): void {
    this.state = state;
    this.push('state', this.status);
  }

  rename(title: string): void {
    this.row.title = title;
    this.push('title', { title });
  }

  setWorking(working: Json | null): void {
    this.working = working;
    this.push('working', working);
  }

  ask(...approvals: Json[]): void {
    [this.approval = null, ...this.queuedApprovals] = approvals;
    this.push('approval', this.approval);
    this.setState(this.approval ? 'approval' : 'waiting');
  }

  /** Adds the finished reply of an agent, and tells the server's subjects. */
  finishReply(reply: SampleMessage): SampleMessage {
    const finished = this.say({ ...reply, turn: { running: false } });
    this.onReply(finished);
    return finished;
  }

  stopTurn(state = 'waiting'): void {
    this.turn += 1;
    this.setWorking(null);
    const last = this.messages.at(-1);
    if (last?.role === 'assistant') this.say({ ...last, turn: { running: false } });
    this.setState(state);
  }

  /** Its agent's run is over, whatever it was doing. A new message starts it again. */
  end(): void {
    this.row.live = false;
    this.stopTurn('ended');
  }

  /** Plays the agent's turn after a message. */
  runTurn(text: string, server: StandIn): Promise<void> {
    return this.playTurn({ text: this.replyTo(text) }, server);
  }

  /** Shows the steps of a turn, then its text word by word. */
  async playTurn({ work = [], text }: Turn, server: StandIn): Promise<void> {
    this.turn += 1;
    const { turn } = this;
    const isStopped = () => this.turn !== turn;
    const isStoppedAfterPause = async (ms: number) => {
      await server.timers.sleep(ms);
      return isStopped();
    };
    const since = nowSeconds();
    const titles = work.flatMap(({ title }) => (title ? String(title) : []));
    const steps = titles.length ? titles : usualSteps;
    await server.pause('working');
    if (isStopped()) return;
    this.setState('working');
    for (const [index, current] of steps.entries()) {
      // Some tools take long.
      if (index && index === work.length - 1) await server.pause('tools');
      if (await isStoppedAfterPause(server.wordMs)) return;
      const time = nowSeconds();
      const count = index + 1;
      this.setWorking({ since, count, current, current_at: time, steps: steps.slice(0, count), server_time: time });
    }
    const words = text.split(' ');
    const withText = (shown: string) => [...work, { type: 'text', text: shown }];
    const reply = message('assistant', '', { parts: withText(text), turn: { running: true } });
    // A long reply comes faster, so that none takes more than eight pauses.
    const wordMs = server.wordMs * Math.min(1, 8 / words.length);
    for (const index of words.keys()) {
      this.say({ ...reply, parts: withText(words.slice(0, index + 1).join(' ')) });
      if (await isStoppedAfterPause(wordMs)) return;
    }
    this.setWorking(null);
    this.finishReply(reply);
    await server.pause('idle');
    if (!isStopped()) this.setState('waiting');
  }
}
