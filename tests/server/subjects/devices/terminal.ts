import { HttpError } from '../../http/answers';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';

/** A line to print, or a prompt at which the command waits for Enter. */
type ScriptLine = string | { prompt: string };

interface PaneScript {
  cmd: string;
  script: ScriptLine[];
  exit?: number;
  /** Called when the command has run to its end with exit code 0. */
  onDone?: () => void;
}

/** A command that prints its script, one line per `server.wordMs`. */
class Pane {
  readonly lines: string[] = [];
  exit: number | undefined;
  private next = 0;
  private waiting = false;

  constructor(
    private readonly server: StandIn,
    readonly command: PaneScript,
  ) {
    this.printNext();
  }

  private printNext(): void {
    if (this.exit !== undefined) return;
    const line = this.command.script[this.next++];
    if (line === undefined) {
      this.exit = this.command.exit ?? 0;
      if (this.exit === 0) this.command.onDone?.();
      return;
    }
    this.waiting = typeof line !== 'string';
    this.lines.push(typeof line === 'string' ? line : line.prompt);
    if (!this.waiting) this.server.timers.after(this.server.wordMs, () => this.printNext());
  }

  type(text: string, key: unknown): void {
    if (this.exit !== undefined) return;
    this.lines.push(`${this.lines.pop() ?? ''}${text}${key === 'C-c' ? '^C' : ''}`);
    if (key === 'C-c') this.exit = 130;
    else if (key === 'Enter' && this.waiting) this.printNext();
  }
}

/** The terminals in which the server runs long jobs. Other subjects start one with `openPane`. */
export const terminal = defineSubject({
  state: () => ({ panes: new Map<string, Pane>(), opened: 0 }),
  routes({ panes }) {
    const find = (id: unknown) => {
      const pane = panes.get(String(id));
      if (!pane) throw new HttpError(404, 'no such pane');
      return pane;
    };
    return [
      get('/harnesses/screen', ({ query }) => {
        const { command, lines, exit } = find(query.get('pane'));
        return { cmd: command.cmd, lines, done: exit !== undefined, exit };
      }),
      post('/harnesses/keys', ({ body }) => find(body.pane).type(String(body.text ?? ''), body.key)),
      post('/harnesses/close', ({ body }) => {
        find(body.pane).type('', 'C-c');
        panes.delete(String(body.pane));
      }),
    ];
  },
});

/** Starts a scripted command and returns the id of its pane. */
export function openPane(server: StandIn, command: PaneScript): string {
  const state = server.state(terminal);
  const id = `%${++state.opened}`;
  state.panes.set(id, new Pane(server, command));
  return id;
}

/** A command-line sign-in with a device code, which ends when the user presses Enter. */
export const signInScript: ScriptLine[] = [
  'Starting the sign-in…',
  '',
  'Open this page in your browser (https://accounts.example.org/login/device).',
  'Then enter the one-time code: WDJB-MJHT',
  '',
  { prompt: 'Press Enter once you have signed in: ' },
  'Signed in as ada@example.org.',
];
