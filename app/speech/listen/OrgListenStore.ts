import { controlOrgListen, fetchOrgListen, type OrgListenState } from '~/core/api/organiser/org';
import { errorText } from '~/core/model/apiError';
import { requestServer } from '~/core/net/routing/route';
import { pairingAt } from '~/core/servers/pairings';
import { keepUnchanged } from '~/core/speech/speechState';
import { translate } from '~/i18n/runtime';
import { type Poller, startPoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { createStore, type Store, tabText } from '~/lib/store';
import { errorPlaces } from '~/speech/store/shownErrors';

/** The commands of the player for notes and documents. "seek" and "skip" take seconds. */
export type OrgListenAction =
  | 'pause'
  | 'resume'
  | 'toggle'
  | 'stop'
  | 'seek'
  | 'skip'
  | 'prev'
  | 'next'
  | 'mute'
  | 'speed0'
  | `${'speed' | 'vol'}${'+' | '-'}`;

export const idleOrgListen: OrgListenState = {
  state: 'idle',
  speed: 1,
  muted: false,
  chapters: [],
  doc: '',
  path: '',
  title: '',
};

/** A jump stops this far before the end, so that it does not end the reading. */
const endMarginMs = 500;

const clamp = (value: number, min: number, max: number) => Math.max(min, Math.min(value, max));

/** The state that a command is expected to lead to. */
export function orgListenReducer(st: OrgListenState, action: OrgListenAction, arg?: number): OrgListenState {
  const moveTo = (ms: number) => ({ ...st, pos_ms: clamp(ms, 0, st.dur_ms ? st.dur_ms - endMarginMs : Infinity) });
  const changeSpeed = (by: number) => ({ ...st, speed: Math.round(clamp(st.speed + by, 0.5, 3) * 100) / 100 });
  const changeVolume = (by: number) => ({ ...st, volume: clamp((st.volume ?? 100) + by, 0, 150) });
  switch (action) {
    case 'pause':
      return { ...st, state: 'paused' };
    case 'resume':
      return { ...st, state: 'playing', pos_ms: st.state === 'ended' ? 0 : st.pos_ms };
    case 'toggle':
      return orgListenReducer(st, st.state === 'playing' ? 'pause' : 'resume');
    case 'stop':
      return idleOrgListen;
    case 'seek':
      return arg === undefined ? st : moveTo(arg * 1000);
    case 'skip':
      return arg === undefined ? st : moveTo((st.pos_ms ?? 0) + arg * 1000);
    case 'speed+':
      return changeSpeed(0.1);
    case 'speed-':
      return changeSpeed(-0.1);
    case 'speed0':
      return { ...st, speed: 1 };
    case 'vol+':
      return changeVolume(10);
    case 'vol-':
      return changeVolume(-10);
    case 'mute':
      return { ...st, muted: !st.muted };
    default:
      return st;
  }
}

const orgListenActiveMs = 1_000;
const orgListenIdleMs = 10_000;

/** These also apply while nothing is read. */
const knobActions: OrgListenAction[] = ['speed+', 'speed-', 'speed0', 'vol+', 'vol-'];

export interface OrgListenSnapshot {
  /** Null before the first answer. */
  st: OrgListenState | null;
  /** The server that said so: on another, its paths name other documents. */
  server?: string;
  /** Why the last command failed, until it could be read or the next one is sent. */
  error: string | null;
}

interface OrgListenDeps {
  fetch(server: string, signal: AbortSignal): Promise<OrgListenState>;
  send(server: string, action: OrgListenAction, arg?: number): Promise<OrgListenState>;
  /** The server on which a reading was started last, also before a reload; empty once it has ended. */
  started: Pick<Store<string>, 'get' | 'set'>;
  /** The server to ask while nothing is read. */
  provider(): string;
  /** A change begins. What it returns takes its failure, which may come when no player shows. */
  begin(): (failure: Error) => void;
}

const unknown: OrgListenSnapshot = { st: null, error: null };

/** Follows and steers a server's player for notes and documents: the one on which a reading was started. */
export class OrgListenStore {
  readonly state = createStore(unknown);

  private readonly deps: OrgListenDeps;
  private poller: Poller | undefined;
  private cancelErrorExpiry: (() => void) | undefined;
  /** The newest command while it is on its way: no other answer may undo what it is expected to do. */
  private pending: object | undefined;
  /** What the server said last. */
  private confirmed: OrgListenState | null = null;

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
      this.confirmed = null;
      this.state.set(unknown);
    };
  }

  /** Takes the answer of a call that started a reading on a server. */
  set = (st: OrgListenState, server: string): void => {
    this.pending = undefined;
    this.accept(st, server);
    this.kick();
  };

  /** Polls at once, in place of a poll under way. */
  kick = (): void => this.poller?.runAgain();

  /** Sends a command and shows its expected effect at once. */
  control = async (action: OrgListenAction, arg?: number): Promise<void> => {
    const command = {};
    this.pending = command;
    this.poller?.restart();
    const { st, server = this.followed() } = this.state.get();
    const predictable = (st !== null && st.state !== 'idle') || knobActions.includes(action);
    this.showError(null);
    const tellLate = knobActions.includes(action) ? this.deps.begin() : undefined;
    if (predictable) this.show({ st: orgListenReducer(st ?? idleOrgListen, action, arg) });
    try {
      const answer = await this.deps.send(server, action, arg);
      if (this.pending !== command) return;
      this.pending = undefined;
      this.accept(answer, server);
      this.poller?.restart();
    } catch (error) {
      this.showError(errorText(error));
      tellLate?.(toError(error));
      if (this.pending !== command) return;
      this.pending = undefined;
      this.show({ st: this.confirmed });
      this.kick();
    }
  };

  private followed(): string {
    return this.deps.started.get() || this.deps.provider();
  }

  private async poll(signal: AbortSignal): Promise<void> {
    const server = this.followed();
    const answer = await this.deps.fetch(server, signal).catch(() => null);
    if (answer && !signal.aborted && !this.pending) this.accept(answer, server);
  }

  private isActive(): boolean {
    const state = this.state.get().st?.state ?? 'idle';
    return state !== 'idle' && state !== 'paused';
  }

  private showError(error: string | null): void {
    this.cancelErrorExpiry?.();
    this.cancelErrorExpiry = error ? afterVisible(failureMs, () => this.showError(null)) : undefined;
    this.show({ error });
  }

  private accept(st: OrgListenState, server: string): void {
    this.deps.started.set(st.state === 'idle' ? '' : server);
    this.confirmed = st;
    this.show({ st: keepUnchanged(this.state.get().st, st), server });
  }

  private show(change: Partial<OrgListenSnapshot>): void {
    this.state.set((state) => keepUnchanged(state, { ...state, ...change }));
  }
}

/** Where the page shows why a command has failed. */
export const listenErrors = errorPlaces();

const startedOn = tabText('mivora.listenServer');

/** The page's store for notes and documents that are read aloud. */
export const orgListen = new OrgListenStore({
  fetch: fetchOrgListen,
  send: controlOrgListen,
  // A server that was removed meanwhile can't be steered any more.
  started: { ...startedOn, get: () => (pairingAt(startedOn.get()) ? startedOn.get() : '') },
  provider: () => requestServer('/org/listen'),
  begin: () => listenErrors.begin(translate('listen.notesKnobs')).failed,
});

export const startOrgListen = () => orgListen.start();
