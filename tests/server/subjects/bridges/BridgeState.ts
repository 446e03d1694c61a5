/*
 * Holds the bridges of one server and runs the sign-ins on them. `start` takes a script from
 * `loginFlows`; posted values or a timer then move the sign-in on, and `answer` tells where it
 * stands. When the steps run out, a callback changes the bridge itself, so its list of logins
 * shows the result.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import type { StandIn } from '../../StandIn';
import { loginFlows, type ScriptedStep } from './loginFlows';

export interface SampleBridge extends Json {
  id: string;
  logins: (Json & { id: string; state: string })[];
  setup?: Json;
}

/** A sign-in that walks through the steps of one flow. */
class Login {
  private at = 0;
  private ending: 'complete' | 'cancelled' | undefined;

  constructor(
    readonly id: string,
    private readonly steps: ScriptedStep[],
    private readonly onComplete: () => void,
  ) {}

  get answer(): Json {
    const current = this.steps[this.at];
    if (this.ending || !current) return { id: this.id, status: this.ending };
    const step = { ...current.step, step_id: `step-${this.at}`, txn_id: this.txnId };
    return { id: this.id, status: current.waits ? 'waiting' : 'step', open_url: current.open_url, step };
  }

  /**
   * Differs for each step, `login-1-0` and then `login-1-1`, so `submit` can refuse values meant
   * for an earlier step.
   */
  private get txnId(): string {
    return `${this.id}-${this.at}`;
  }

  /** Goes on to the next step, as after a scan. */
  advance(): void {
    // A timer may still fire after a cancel. This keeps it from completing the sign-in, and
    // `onComplete` from running twice.
    if (this.ending) return;
    this.at += 1;
    if (this.at < this.steps.length) return;
    this.ending = 'complete';
    this.onComplete();
  }

  submit({ txn_id: txnId, values }: Json): void {
    if (txnId !== this.txnId) throw new HttpError(409, 'the sign-in has moved on', { login: this.answer });
    // `Object` turns missing values into an empty object. The code 000000 plays the wrong one: the
    // step stays as it is and can be tried again.
    if (Object.values(Object(values)).includes('000000')) throw new HttpError(400, 'That code is wrong.');
    this.advance();
  }

  cancel(): void {
    // Leaves a sign-in that is already complete as it is.
    this.ending ??= 'cancelled';
  }
}

/** The bridges of a server, and the sign-ins that were started on them. */
export class BridgeState {
  bridges: SampleBridge[] = [];
  readonly logins: Login[] = [];
  /** After how long a code counts as scanned or entered; a test calls `advance` itself. */
  scanMs: number | undefined;

  constructor(private readonly server: StandIn) {}

  bridge(id: unknown): SampleBridge {
    const bridge = this.bridges.find((one) => one.id === id);
    if (!bridge) throw new HttpError(404, 'no such bridge');
    return bridge;
  }

  login(id: unknown): Login {
    const login = this.logins.find((one) => one.id === id);
    if (!login) throw new HttpError(404, 'no such sign-in');
    return login;
  }

  start(bridge: SampleBridge, flow: unknown): Login {
    const steps = loginFlows[String(flow)]?.steps;
    if (!steps) throw new HttpError(400, 'no such flow');
    const id = `login-${this.logins.length + 1}`;
    const login = new Login(id, steps, () => {
      const connected = { state: 'CONNECTED', error: '', since: nowSeconds() };
      // A login that is not connected is revived before a new one is added: signing in to Telegram
      // reconnects the sample `telegram-ada`, while Signal gains `signal-login-1`.
      const lapsed = bridge.logins.find(({ state }) => state !== 'CONNECTED');
      if (lapsed) Object.assign(lapsed, connected);
      else bridge.logins.push({ id: `${bridge.id}-${id}`, name: 'Ada', ...connected });
    });
    this.logins.push(login);
    // One timer at most, and only if the first step waits; without `scanMs` nothing moves by
    // itself.
    if (this.scanMs && steps[0]?.waits) this.server.timers.after(this.scanMs, () => login.advance());
    return login;
  }
}
