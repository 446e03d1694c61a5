import type { OrgListenState } from '~/core/api/organiser/orgListen';
import { errorText } from '~/core/net/apiError';
import { keepUnchanged } from '~/core/speech/speechState';
import { type Poller, startPoller } from '~/lib/async/poller';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';
import { idleOrgListen, type OrgListenAction, orgListenReducer } from './orgListenReducer';

const orgListenActiveMs = 1_000;
const orgListenIdleMs = 10_000;

/** These also apply while nothing is read. */
const knobActions: OrgListenAction[] = ['speed+', 'speed-', 'speed0', 'vol+', 'vol-'];

export interface OrgListenSnapshot {
  /** Null before the first answer. */
  st: OrgListenState | null;
  /** Why the last command failed, until it could be read or the next one is sent. */
  error: string | null;
}

interface OrgListenDeps {
  fetch(signal: AbortSignal): Promise<OrgListenState>;
  send(action: OrgListenAction, arg?: number): Promise<OrgListenState>;
}

/** Follows and steers the server's player for notes and documents. */
export class OrgListenStore {
  readonly state = createStore<OrgListenSnapshot>({ st: null, error: null });

  private readonly deps: OrgListenDeps;
  private poller: Poller | undefined;
  private cancelErrorExpiry: (() => void) | undefined;
  /** The newest command while it is on its way: no other answer may undo what it is expected to do. */
  private pending: object | undefined;

  constructor(deps: OrgListenDeps) {
    this.deps = deps;
  }

  /** Starts polling. The returned function stops it and forgets the state. */
  start(): () => void {
    const poller = startPoller(
      (signal) => this.poll(signal),
      () => (this.isActive() ? orgListenActiveMs : orgListenIdleMs),
    );
    this.poller = poller;
    return () => {
      poller.stop();
      this.pending = undefined;
      this.state.set({ st: null, error: null });
    };
  }

  /** Takes the answer of a call that started a reading. */
  set = (st: OrgListenState): void => {
    this.pending = undefined;
    this.show(st);
    this.kick();
  };

  /** Polls at once, in place of a poll under way. */
  kick = (): void => this.poller?.runAgain();

  /** Sends a command and shows its expected effect at once. */
  control = async (action: OrgListenAction, arg?: number): Promise<void> => {
    const command = {};
    this.pending = command;
    this.poller?.restart();
    const { st } = this.state.get();
    const predictable = (st !== null && st.state !== 'idle') || knobActions.includes(action);
    this.showError(null);
    if (predictable) this.show(orgListenReducer(st ?? idleOrgListen, action, arg));
    try {
      const answer = await this.deps.send(action, arg);
      if (this.pending !== command) return;
      this.pending = undefined;
      this.show(answer);
      this.poller?.restart();
    } catch (error) {
      this.showError(errorText(error));
      if (this.pending === command) this.pending = undefined;
      this.kick();
    }
  };

  private async poll(signal: AbortSignal): Promise<void> {
    const answer = await this.deps.fetch(signal).catch(() => null);
    if (answer && !signal.aborted && !this.pending) this.show(answer);
  }

  private isActive(): boolean {
    const state = this.state.get().st?.state ?? 'idle';
    return state !== 'idle' && state !== 'paused';
  }

  private showError(error: string | null): void {
    this.cancelErrorExpiry?.();
    this.cancelErrorExpiry = error ? afterVisible(failureMs, () => this.showError(null)) : undefined;
    this.state.set((state) => keepUnchanged(state, { ...state, error }));
  }

  private show(st: OrgListenState): void {
    this.state.set((state) => keepUnchanged(state, { ...state, st: keepUnchanged(state.st, st) }));
  }
}
