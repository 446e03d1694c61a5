import { askedNow, noteListed } from '~/core/sessions/reads/answered';
import type { DashboardRead } from '~/core/sessions/reads/dashboard';
import type { Dashboard } from '~/core/sessions/reads/dashboardAnswer';
import { noteQuestion } from '~/core/thread/answers';
import { type Poller, startPoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { createStore, type Store } from '~/lib/store';
import type { Clock } from '~/lib/time';

const dashboardPollMs = 5_000;
/** Gives the agent a moment to act on an answer before the dashboard is read again. */
const settleMs = 800;

interface DashboardDeps {
  clock: Clock;
  /** The copy in memory, and the one that an earlier run saved. */
  cached(): Dashboard | undefined;
  loadCached(): Promise<Dashboard | undefined>;
  /** Resolves once a server has answered. */
  read(): Promise<void>;
  /** What was asked before is out of date. */
  forgetAsked(): void;
  /** Calls the listener after each server's answer. Returns an unsubscribe function. */
  onRead(listener: (read: DashboardRead) => void): () => void;
}

interface DashboardState {
  data: Dashboard | undefined;
  /** The data is a stored copy. */
  stale: boolean;
  error: Error | undefined;
  /** The device's time in seconds when the last read ended. */
  checkedAt: number;
}

/** Polls the dashboard. */
export class DashboardFeed {
  readonly state: Store<DashboardState>;

  private readonly deps: DashboardDeps;
  private poller: Poller | undefined;
  private lastAskedAt: DashboardRead['askedAt'] = () => Number.NEGATIVE_INFINITY;

  constructor(deps: DashboardDeps) {
    this.deps = deps;
    const data = deps.cached();
    this.state = createStore<DashboardState>({
      data,
      stale: data !== undefined,
      error: undefined,
      checkedAt: this.nowSeconds(),
    });
  }

  /** Starts polling. Returns a function that stops it. */
  start(): () => void {
    if (!this.state.get().data) void this.showStoredCopy();
    const poller = startPoller(
      (signal) => this.read(signal),
      () => dashboardPollMs,
    );
    this.poller = poller;
    const unsubscribe = this.deps.onRead((read) => this.accept(read));
    return () => {
      unsubscribe();
      poller.stop();
    };
  }

  /** Reads anew. */
  reload = (): void => {
    this.deps.forgetAsked();
    this.poller?.runAgain();
  };

  /** Reads anew once an answer has had time to show. */
  reloadSoon = (): void => void this.deps.clock.after(settleMs, this.reload);

  private async showStoredCopy(): Promise<void> {
    const data = await this.deps.loadCached();
    if (data && !this.state.get().data) this.update({ data, stale: true });
  }

  private async read(signal: AbortSignal): Promise<void> {
    try {
      await this.deps.read();
    } catch (error) {
      if (!signal.aborted) this.update({ error: toError(error), checkedAt: this.nowSeconds() });
    }
  }

  private accept({ dashboard, askedAt }: DashboardRead): void {
    const { data: before } = this.state.get();
    const listed = dashboard.needs_you;
    for (const { session, approval } of listed) {
      if (!approval) continue;
      noteListed(session, approval);
      // The first question may come from an old copy, but what takes its place is what the thread asks now.
      const last = before?.needs_you.find((need) => need.session === session)?.approval;
      if (last && last.key !== approval.key) noteQuestion(session, askedNow(session, approval), last);
    }
    const gone = before?.needs_you.filter(({ session }) => !listed.some((need) => need.session === session)) ?? [];
    for (const { session, server, approval } of gone) {
      // That a server has not answered, or refuses this device, says nothing about its questions.
      const isTold = approval && askedAt(server) > this.lastAskedAt(server);
      if (isTold) noteQuestion(session, askedNow(session, null), approval);
    }
    this.lastAskedAt = askedAt;
    // An agent may be between two questions.
    const between = gone.filter(({ session }) => askedNow(session, null));
    const data = between.length ? { ...dashboard, needs_you: [...listed, ...between] } : dashboard;
    this.update({ data, stale: false, error: undefined, checkedAt: this.nowSeconds() });
  }

  private nowSeconds(): number {
    return this.deps.clock.now() / 1_000;
  }

  private update(fields: Partial<DashboardState>): void {
    this.state.set((state) => ({ ...state, ...fields }));
  }
}
