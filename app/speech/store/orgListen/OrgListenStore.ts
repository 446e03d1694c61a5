import type { OrgListenState } from '~/core/api/organiser/orgListen';
import { errorText } from '~/core/net/apiError';
import { type Poller, startPoller } from '~/lib/async/poller';
import { createStore } from '~/lib/store';
import { keepUnchanged } from '~/speech/store/speechState';
import { idleOrgListen, type OrgListenAction, orgListenReducer } from './orgListenReducer';

const orgListenActiveMs = 1_000;
const orgListenIdleMs = 10_000;
const errorMs = 4_000;

/** These also apply while nothing is read. */
const knobActions: OrgListenAction[] = ['speed+', 'speed-', 'speed0', 'vol+', 'vol-'];

export interface OrgListenSnapshot {
  /** Null before the first answer. */
  st: OrgListenState | null;
  /** Why the last command failed; null again after a few seconds. */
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
  private errorTimer: ReturnType<typeof setTimeout> | undefined;
  /** Counts the user's changes. An answer asked for before the latest one is out of date. */
  private changes = 0;

  constructor(deps: OrgListenDeps) {
    this.deps = deps;
  }

  /** Starts polling. The returned function stops it and forgets the state. */
  start(): () => void {
    const poller = startPoller(
      (stopped) => this.poll(stopped),
      () => (this.isActive() ? orgListenActiveMs : orgListenIdleMs),
    );
    this.poller = poller;
    return () => {
      poller.stop();
      this.changes++;
      this.state.set({ st: null, error: null });
    };
  }

  /** Takes the answer of a call that started a reading. */
  set = (st: OrgListenState): void => {
    this.changes++;
    this.show(st);
    this.kick();
  };

  /** Polls at once, or as soon as the poll under way has ended. */
  kick = (): void => this.poller?.runAgain();

  /** Sends a command and shows its expected effect at once. */
  control = async (action: OrgListenAction, arg?: number): Promise<void> => {
    const change = ++this.changes;
    const wasActive = this.isActive();
    const { st } = this.state.get();
    const predictable = (st !== null && st.state !== 'idle') || knobActions.includes(action);
    this.state.set({ st: predictable ? orgListenReducer(st ?? idleOrgListen, action, arg) : st, error: null });
    try {
      const answer = await this.deps.send(action, arg);
      if (change !== this.changes) return;
      this.show(answer);
      // After a resume the position moves again, and the next poll may still be ten seconds away.
      if (!wasActive && this.isActive()) this.kick();
    } catch (error) {
      this.showError(errorText(error));
      this.kick();
    }
  };

  private async poll(signal: AbortSignal): Promise<void> {
    const change = this.changes;
    const answer = await this.deps.fetch(signal).catch(() => null);
    if (answer && change === this.changes) this.show(answer);
  }

  private isActive(): boolean {
    const state = this.state.get().st?.state ?? 'idle';
    return state !== 'idle' && state !== 'paused';
  }

  private showError(error: string): void {
    this.state.set((state) => ({ ...state, error }));
    clearTimeout(this.errorTimer);
    this.errorTimer = setTimeout(() => this.state.set((state) => ({ ...state, error: null })), errorMs);
  }

  private show(st: OrgListenState): void {
    this.state.set((state) => keepUnchanged(state, { ...state, st: keepUnchanged(state.st, st) }));
  }
}
