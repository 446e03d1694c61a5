import type { DashboardRead } from '~/core/sessions/reads/dashboard';
import type { Dashboard, DashboardAlert, DashboardNeed } from '~/core/sessions/reads/dashboardAnswer';
import { noteQuestion } from '~/core/thread/answers';
import type { Approval } from '~/core/thread/messageTypes';
import { type Poller, startPoller } from '~/lib/async/poller';
import { toError } from '~/lib/async/toError';
import { createStore, type Store } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { entryKey } from './dashboardRules';

const dashboardPollMs = 5_000;
/** Gives the agent a moment to act on an answer before the dashboard is read again. */
const settleMs = 800;

interface DashboardDeps {
  clock: Clock;
  /** The copy in memory, and the one that an earlier run saved. */
  cached(): Dashboard | undefined;
  loadCached(): Promise<Dashboard | undefined>;
  fetch(signal: AbortSignal): Promise<DashboardRead>;
}

/** Something that the user did here. Only an answer that was asked for later can know of it. */
interface Done {
  /** When the server accepted it, in ms; infinite until then. */
  at: number;
  server: DashboardNeed['server'];
}

interface DashboardState {
  data: Dashboard | undefined;
  /** The data is a stored copy. */
  stale: boolean;
  error: Error | undefined;
  /** Why the data may be out of date, with the names of the servers if others have answered. */
  missing: DashboardRead['missing'];
  /** The device's clock minus the server's, in seconds. */
  skew: number;
  /** The device's time in seconds when the last read ended. */
  checkedAt: number;
  /** By thread and approval key: two threads may have the same. */
  answered: ReadonlyMap<string, Done>;
  /** What a thread asks in place of the approval that was answered, by session. */
  replaced: ReadonlyMap<string, Done & { approval: Approval }>;
  /** By alert key. */
  acked: ReadonlyMap<string, Done>;
}

const questionId = (session: string, approval?: { key: string } | null) => `${session} ${approval?.key}`;

const keep = <T>(map: ReadonlyMap<string, T>, test: (value: T, key: string) => boolean) =>
  new Map([...map].filter(([key, value]) => test(value, key)));

const without = <T>(map: ReadonlyMap<string, T>, key: string) => keep(map, (_, other) => other !== key);

/** The threads that still wait for the user, given the answers that the server's list does not show yet. */
export function openNeeds(
  needs: DashboardNeed[],
  { answered, replaced }: Pick<DashboardState, 'answered' | 'replaced'>,
): DashboardNeed[] {
  return needs.flatMap((need) => {
    const approval = replaced.get(need.session)?.approval;
    if (approval) return { ...need, approval, kind: approval.kind === 'question' ? 'question' : 'approval' };
    return need.approval && answered.has(questionId(need.session, need.approval)) ? [] : need;
  });
}

/** Polls the dashboard, and remembers the user's answers and acks until the server's record has them. */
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
      missing: [],
      skew: 0,
      checkedAt: this.nowSeconds(),
      answered: new Map(),
      replaced: new Map(),
      acked: new Map(),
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
    return poller.stop;
  }

  /** Reads anew. */
  reload = (): void => this.poller?.runAgain();

  /** Hides an answered approval, or shows the one that the thread asks next. */
  settle = ({ session, server }: DashboardNeed, key: string, next: Approval | null): void => {
    const done = { at: this.deps.clock.now(), server };
    const { answered, replaced } = this.state.get();
    this.update({
      answered: new Map(answered).set(questionId(session, { key }), done),
      replaced: next ? new Map(replaced).set(session, { ...done, approval: next }) : without(replaced, session),
    });
    this.deps.clock.after(settleMs, this.reload);
  };

  /** Shows an alert as acknowledged at once, and no longer if its server refuses what is sent. Rejects then. */
  acknowledge = async (alert: DashboardAlert, send: () => Promise<unknown>): Promise<void> => {
    const key = entryKey(alert);
    const mark = (at: number) =>
      this.update({ acked: new Map(this.state.get().acked).set(key, { at, server: alert.server }) });
    mark(Number.POSITIVE_INFINITY);
    try {
      await send();
      mark(this.deps.clock.now());
    } catch (error) {
      this.update({ acked: without(this.state.get().acked, key) });
      throw error;
    } finally {
      this.reload();
    }
  };

  private async showStoredCopy(): Promise<void> {
    const data = await this.deps.loadCached();
    if (data && !this.state.get().data) this.update({ data, stale: true });
  }

  private async read(signal: AbortSignal): Promise<void> {
    try {
      const read = await this.deps.fetch(signal);
      if (!signal.aborted) this.accept(read);
    } catch (failure) {
      if (signal.aborted) return;
      const error = toError(failure);
      // A single lost answer isn't worth a word.
      const isLasting = this.state.get().error !== undefined;
      this.update({
        error,
        checkedAt: this.nowSeconds(),
        ...(isLasting && { missing: [{ name: '', base: '', error }] }),
      });
    }
  }

  private accept({ dashboard: data, askedAt, missing }: DashboardRead): void {
    const { answered, replaced, acked, skew } = this.state.get();
    const checkedAt = this.nowSeconds();
    const stillAsked = new Set(data.needs_you.map(({ session, approval }) => questionId(session, approval)));
    for (const { session, server } of this.state.get().data?.needs_you ?? []) {
      const isListed = replaced.has(session) || data.needs_you.some((need) => need.session === session);
      // That a server has not answered, or refuses this device, says nothing about its questions.
      if (!isListed && askedAt(server) > this.lastAskedAt(server)) noteQuestion(session, null);
    }
    this.lastAskedAt = askedAt;
    const isUnknown = ({ at, server }: Done) => askedAt(server) <= at;
    this.update({
      data,
      stale: false,
      error: undefined,
      missing,
      checkedAt,
      skew: data.at ? checkedAt - data.at : skew,
      answered: keep(answered, (done, key) => isUnknown(done) || stillAsked.has(key)),
      replaced: keep(replaced, isUnknown),
      acked: keep(acked, isUnknown),
    });
  }

  private nowSeconds(): number {
    return this.deps.clock.now() / 1_000;
  }

  private update(fields: Partial<DashboardState>): void {
    this.state.set((state) => ({ ...state, ...fields }));
  }
}
