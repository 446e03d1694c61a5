import { type LoginProcess, movedOnLogin } from '~/core/api/people/bridges';
import { errorText, statusOf } from '~/core/model/apiError';
import { translate } from '~/i18n/runtime';
import { toError } from '~/lib/async/toError';
import type { Id } from '~/lib/data/fields';
import { createStore } from '~/lib/store';
import type { Clock } from '~/lib/time';

const loginPollMs = 2_000;

const isComplete = ({ status, step }: LoginProcess) => status === 'complete' || step?.type === 'complete';

export const isFlowOver = (login: LoginProcess) => isComplete(login) || ['failed', 'cancelled'].includes(login.status);

/** The server waits for something that happens elsewhere, such as a code being scanned. */
const isFlowWaiting = (login: LoginProcess) =>
  !isFlowOver(login) && (login.status === 'waiting' || login.step?.type === 'display_and_wait');

const asGone = (login: LoginProcess): LoginProcess => ({
  ...login,
  status: 'failed',
  error: translate('bridges.gone'),
});

type LoginAnswer = Promise<{ login: LoginProcess }>;

export interface LoginDeps {
  /** The sign-in to go on with, if one was begun before the page was left. */
  resumed?: string;
  /** Notes which sign-in runs on the server, if any, so that it can be resumed. */
  keep: (login: string | undefined) => void;
  clock: Clock;
  start: () => LoginAnswer;
  fetch: (login: string) => LoginAnswer;
  submit: (login: string, txnId: Id, values: Record<string, string>) => LoginAnswer;
  cancel: (login: string) => Promise<unknown>;
  /** Begins a step. What it returns tells of a failure if the sign-in isn't on screen by then. */
  begin: () => (failure: Error) => void;
  /** Closes the phone's window in which a device code is entered. */
  closeWindow: () => void;
}

export interface LoginState {
  /** Absent while the sign-in starts. */
  login?: LoginProcess;
  startError?: string;
  stepError?: string;
  /** The last answer came too late: the sign-in was at another step already. */
  movedOn?: boolean;
  submitting?: boolean;
}

/**
 * Runs one sign-in of a bridge, step by step as the server asks. It goes on while the page is away, and is cancelled on
 * the server when the user gives it up.
 */
export class LoginRunner {
  readonly state = createStore<LoginState>({});
  /** The id of the login that runs on the server. */
  private running: string | undefined;
  /** Counts starts and stops, so that an answer to an earlier attempt can be told apart. */
  private attempt = 0;
  private onEnd: ((isSignedIn: boolean) => void) | undefined;
  private polling = false;
  private cancelPoll = () => {};
  private windowOpen = false;

  constructor(private readonly deps: LoginDeps) {
    this.running = deps.resumed;
  }

  /** Begins the sign-in; `onEnd` is called at most once. Returns a function that stops following it. */
  run(onEnd: (isSignedIn: boolean) => void): () => void {
    this.onEnd = onEnd;
    void this.begin();
    return () => this.stop();
  }

  /** Goes on with the login that runs on the server, or starts one. */
  async begin(): Promise<void> {
    if (!this.running) return this.start();
    this.stop();
    const { attempt } = this;
    try {
      const { login } = await this.deps.fetch(this.running);
      if (attempt === this.attempt) this.show(login);
    } catch (error) {
      if (attempt !== this.attempt) return;
      if (statusOf(error) !== 404) return this.update({ startError: errorText(error) });
      this.note(undefined);
      this.end(false);
    }
  }

  /** Starts again with a new login. */
  async start(): Promise<void> {
    this.abandon();
    const { attempt } = this;
    const tellLate = this.deps.begin();
    try {
      const { login } = await this.deps.start();
      if (attempt === this.attempt) this.show(login);
      else if (!isFlowOver(login)) this.cancelOnServer(login.id);
    } catch (error) {
      if (attempt === this.attempt) this.update({ startError: errorText(error) });
      if (this.onEnd) tellLate(toError(error));
    }
  }

  /** Answers the step on screen. */
  async submit(values: Record<string, string>): Promise<void> {
    const { login, submitting } = this.state.get();
    if (!login?.step || submitting) return;
    const { attempt } = this;
    const tellLate = this.deps.begin();
    this.update({ submitting: true, stepError: undefined, movedOn: false });
    const outcome = await this.deps.submit(login.id, login.step.txn_id, values).catch((error): LoginState => {
      const moved = movedOnLogin(error);
      if (moved) return { login: moved, movedOn: true };
      // Whoever has given up the sign-in needn't know.
      if (this.onEnd) tellLate(toError(error));
      return statusOf(error) === 404 ? { login: asGone(login) } : { stepError: errorText(error) };
    });
    if (attempt !== this.attempt) return;
    const { login: next, ...notes } = outcome;
    this.update({ ...notes, submitting: false });
    if (next) this.show(next);
  }

  /** Asks the server where a waiting sign-in stands, unless a poll is under way. */
  async poll(): Promise<void> {
    const { login } = this.state.get();
    if (!login || !isFlowWaiting(login) || this.polling) return;
    this.polling = true;
    const answer = await this.deps
      .fetch(login.id)
      .catch((error) => ({ login: statusOf(error) === 404 ? asGone(login) : undefined }));
    this.polling = false;
    // Whatever has replaced the login in the meantime is newer than this answer.
    if (answer.login && this.state.get().login === login) this.show(answer.login);
    else this.schedulePoll();
  }

  /** Notes that the device-code window was opened, so that it closes when the wait ends. */
  windowOpened(): void {
    this.windowOpen = true;
  }

  /** The user gives up. */
  leave(): void {
    this.abandon();
    this.end(false);
  }

  private abandon(): void {
    this.stop();
    if (this.running) this.cancelOnServer(this.running);
    this.note(undefined);
  }

  private stop(): void {
    this.attempt += 1;
    this.state.set({});
    this.cancelPoll();
    this.closeWindow();
  }

  private note(login: string | undefined): void {
    this.running = login;
    this.deps.keep(login);
  }

  private show(login: LoginProcess): void {
    this.update({ login });
    this.note(isFlowOver(login) ? undefined : login.id);
    this.schedulePoll();
    if (login.status !== 'waiting') this.closeWindow();
    if (isComplete(login)) this.end(true);
    else if (login.status === 'cancelled') this.end(false);
  }

  private schedulePoll(): void {
    const { login } = this.state.get();
    this.cancelPoll();
    if (login && isFlowWaiting(login)) this.cancelPoll = this.deps.clock.after(loginPollMs, () => void this.poll());
  }

  private cancelOnServer(login: string): void {
    // A login that cannot be cancelled runs out by itself.
    this.deps.cancel(login).catch(() => {});
  }

  private closeWindow(): void {
    if (this.windowOpen) this.deps.closeWindow();
    this.windowOpen = false;
  }

  private end(isSignedIn: boolean): void {
    const { onEnd } = this;
    this.onEnd = undefined;
    onEnd?.(isSignedIn);
  }

  private update(change: LoginState): void {
    this.state.set((now) => ({ ...now, ...change }));
  }
}
