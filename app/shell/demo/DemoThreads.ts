/*
 * Simulates conversations with an agent in memory, for the demo. Each thread is built once from
 * fixed facts and the texts it is given, then changed in place by a reply. A reply runs on timers:
 * the steps come one by one, then the answer. Listeners are told of a change after the thread
 * itself has been updated, so one that reads the thread sees the new state.
 */
import { nowSeconds } from '~/lib/time';
import type { DemoTexts, Talk } from './demoTexts';

type JsonObject = Record<string, unknown>;

type Role = 'user' | 'assistant';

interface DemoMessage extends JsonObject {
  id: string;
  role: Role;
  at: number;
}

interface DemoRow extends JsonObject {
  session: string;
  title: string;
  live: boolean;
  at: number;
  project: string | null;
  cwd: string | null;
}

type Listener = (event: string, data: unknown) => void;

export interface DemoThread {
  state: 'waiting' | 'working' | 'ended';
  /**
   * Null until the first step of a turn, and again after its answer.
   */
  working: JsonObject | null;
  messages: DemoMessage[];
  row: DemoRow;
  /** The open streams of this thread. */
  listeners: Set<Listener>;
}

/** What is the same in every language of each conversation. It began `startedAgo` seconds ago. */
interface Facts {
  name: keyof DemoTexts['talks'];
  live: boolean;
  startedAgo: number;
  project?: string;
  harness?: string;
}

const hour = 3_600;
const facts: Facts[] = [
  { name: 'tour', live: true, startedAgo: 90 },
  { name: 'loginTest', live: true, startedAgo: 1_500, project: 'shop-web' },
  { name: 'walk', live: false, startedAgo: 26 * hour },
  { name: 'releaseNotes', live: false, startedAgo: 50 * hour, project: 'shop-web', harness: 'codex' },
];

/**
 * In seconds, unlike the two delays below, which are milliseconds for `setTimeout`.
 */
const betweenMessages = 40;
const firstStepMs = 300;
const stepMs = 1_100;

const emit = ({ listeners }: DemoThread, event: string, data: unknown) => {
  for (const listener of listeners) listener(event, data);
};

const emitState = (thread: DemoThread) =>
  emit(thread, 'state', { state: thread.state, live: thread.row.live, pane: null });

/** The demo's threads and its simulated agent. Times are in seconds. */
export class DemoThreads {
  private readonly threads: DemoThread[];
  /**
   * Shared by all threads, which keeps message ids unique. Field initialisers run before the
   * constructor's body, so it is ready when `build` numbers the first messages.
   */
  private messageCount = 0;

  constructor(private readonly texts: DemoTexts) {
    const builtAt = nowSeconds();
    this.threads = facts.map((fact, index) => this.build({ ...fact, ...texts.talks[fact.name] }, index + 1, builtAt));
  }

  /** The live ones in their order, then the others, newest first. */
  list(): DemoThread[] {
    const live = this.threads.filter(({ row }) => row.live);
    const ended = this.threads.filter(({ row }) => !row.live);
    return [...live, ...ended.sort((one, other) => other.row.at - one.row.at)];
  }

  find(session: string): DemoThread | undefined {
    return this.threads.find(({ row }) => row.session === session);
  }

  /** Adds the user's message and simulates the agent's turn. */
  reply(thread: DemoThread, text: string): void {
    const asked = this.addMessage(thread, 'user', text);
    // An ended conversation comes back to life here, and `list` then puts it among the live ones.
    thread.row.live = true;
    thread.state = 'working';
    emit(thread, 'message', { op: 'append', message: asked });
    emitState(thread);
    const { steps } = this.texts;
    // With three steps, they come after 300, 1,400 and 2,500 ms and the answer after 3,600 ms.
    // With none, the answer comes after 300 ms.
    for (const step of steps.keys()) {
      setTimeout(() => this.work(thread, asked.at, step), firstStepMs + step * stepMs);
    }
    setTimeout(() => this.answer(thread), firstStepMs + steps.length * stepMs);
  }

  private work(thread: DemoThread, since: number, step: number): void {
    const now = nowSeconds();
    // Holds the steps so far, the current one last: step 1 gives the first two and a `count` of 2.
    const steps = this.texts.steps.slice(0, step + 1);
    thread.working = { since, count: steps.length, current: steps[step], current_at: now, steps, server_time: now };
    emit(thread, 'working', thread.working);
  }

  private answer(thread: DemoThread): void {
    const message = this.addMessage(thread, 'assistant', this.texts.answer);
    thread.working = null;
    thread.state = 'waiting';
    emit(thread, 'working', null);
    emit(thread, 'message', { op: 'append', message });
    emitState(thread);
  }

  private addMessage(thread: DemoThread, role: Role, text: string): DemoMessage {
    const message = this.message(role, text, nowSeconds());
    thread.messages.push(message);
    // The row takes the message's time, by which `list` sorts ended threads.
    thread.row.at = message.at;
    return message;
  }

  private message(role: Role, text: string, at: number): DemoMessage {
    this.messageCount += 1;
    const id = `demo-${role}-${this.messageCount}`;
    return { id, role, at, parts: [{ type: 'text', text }], spoken: null, turn: { running: false } };
  }

  private build(talk: Facts & Talk, number: number, builtAt: number): DemoThread {
    const { title, live, startedAgo, project = null, harness = 'claude', recap, said } = talk;
    // Even places are the user's, odd ones the agent's. For `tour`, begun 90 seconds ago, the
    // first three messages would fall 90, 50 and 10 seconds before `builtAt`.
    const messages = said.map((text, index) =>
      this.message(index % 2 ? 'assistant' : 'user', text, builtAt - startedAgo + index * betweenMessages),
    );
    const at = messages.at(-1)?.at ?? builtAt - startedAgo;
    // The number is padded to twelve digits, so the session id follows from the place in `facts`:
    // the first ends in 000000000001.
    const row = {
      session: `de300000-0000-4000-8000-${String(number).padStart(12, '0')}`,
      title,
      live,
      pane: null,
      at,
      archived: false,
      rested: null,
      recap: { text: recap, at, source: 'castwell' },
      project,
      spaces: project ? [`project:${project}`] : [],
      cwd: project && `~/projects/${project}`,
      harness,
    };
    return { state: live ? 'waiting' : 'ended', working: null, messages, row, listeners: new Set() };
  }
}
