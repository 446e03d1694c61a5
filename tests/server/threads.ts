import { nowSeconds, sleep } from '~/lib/time';
import { Feed } from './Feed';
import type { Loose } from './route';

export interface SampleMessage extends Loose {
  id: string;
  role: 'user' | 'assistant';
  at: number;
  parts: Loose[];
}

let counted = 0;

export const message = (role: SampleMessage['role'], text: string, more: Loose = {}): SampleMessage => {
  counted += 1;
  return {
    id: `m${counted}`,
    role,
    at: nowSeconds(),
    parts: [{ type: 'text', text }],
    spoken: null,
    turn: { running: false },
    ...more,
  };
};

/** One conversation of the stand-in: what it holds, and the streams that follow it. */
export class SampleThread extends Feed {
  state = 'waiting';
  working: Loose | null = null;
  approval: Loose | null = null;
  /** Asked one after the other: each answer brings the next. */
  approvals: Loose[] = [];
  /** Further fields of its record, such as suggestions, or who is in the room. */
  more: Loose = {};
  draft = { text: '', at: 0 };
  /** Its replies that nobody has heard yet. */
  unheard = 0;
  /** A locked phone keeps it open. */
  pocketed = false;
  sealed = false;
  missing = false;

  constructor(
    readonly row: Loose & { session: string; title: string; live: boolean; at: number },
    public messages: SampleMessage[] = [],
  ) {
    super();
  }

  protected opening = (): [string, Loose] => ['snapshot', this.snapshot()];

  log({ before, around, limit = 60 }: { before?: string; around?: string; limit?: number } = {}): Loose {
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
      working: this.working,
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

  snapshot = (): Loose => ({
    state: this.state,
    live: this.row.live,
    pane: null,
    resumable: true,
    agents: { running: 0, total: 0 },
    background: null,
    quota: null,
    move_pending: null,
    move_failed: null,
    context: null,
    git: null,
    delegate: null,
    quick: { handed_to: null },
    ...this.log(),
  });

  /** Adds a message, or puts it in the place of the one with its id. */
  say(said: SampleMessage): SampleMessage {
    const at = this.messages.findIndex(({ id }) => id === said.id);
    if (at < 0) this.messages.push(said);
    else this.messages[at] = said;
    this.row.at = said.at;
    this.push('message', { op: at < 0 ? 'append' : 'replace', message: said });
    return said;
  }

  setState(state: string): void {
    this.state = state;
    this.push('state', { state, live: this.row.live });
  }

  rename(title: string): void {
    this.row.title = title;
    this.push('title', { title });
  }

  setWorking(working: Loose | null): void {
    this.working = working;
    this.push('working', working);
  }

  ask(...approvals: Loose[]): void {
    [this.approval = null, ...this.approvals] = approvals;
    this.push('approval', this.approval);
    this.setState(this.approval ? 'approval' : 'waiting');
  }

  /** Counts the turns, so that one that was stopped writes no further. */
  private turn = 0;

  stopTurn(): void {
    this.turn += 1;
    this.setWorking(null);
    const last = this.messages.at(-1);
    if (last?.role === 'assistant') this.say({ ...last, turn: { running: false } });
    this.setState('waiting');
  }

  /** What an agent makes of a message: two steps, then an answer that comes word by word. */
  async takeTurn(text: string, pause: number): Promise<void> {
    this.turn += 1;
    const { turn } = this;
    const goesOn = async () => {
      await sleep(pause);
      return this.turn === turn;
    };
    const since = nowSeconds();
    const steps = ['Reading your message', 'Writing a reply'];
    this.setState('working');
    for (const [at, current] of steps.entries()) {
      if (!(await goesOn())) return;
      const shown = steps.slice(0, at + 1);
      const time = nowSeconds();
      this.setWorking({ since, count: at + 1, current, current_at: time, steps: shown, server_time: time });
    }
    const answer = message('assistant', '', { turn: { running: true } });
    const words = `You said: ${text}`.split(' ');
    for (const at of words.keys()) {
      this.say({ ...answer, parts: [{ type: 'text', text: words.slice(0, at + 1).join(' ') }] });
      if (!(await goesOn())) return;
    }
    this.setWorking(null);
    this.say({ ...answer, parts: [{ type: 'text', text: words.join(' ') }], turn: { running: false } });
    this.setState('waiting');
  }
}
