import type { Json } from './http/answers';
import type { Route } from './http/route';
import type { SampleMessage, SampleThread } from './SampleThread';
import type { StandIn } from './StandIn';

/**
 * One area of the stand-in server, named in `subjectList.ts`. Each server has its own copy of the state:
 * `server.state(subject)`. A route returns an object, `Bytes` or a feed's subscription, or throws an `HttpError`:
 *
 *     export const albums = defineSubject({
 *       features: { music: true },
 *       state: () => ({ titles: [] as string[] }),
 *       routes: (state) => [get('/albums', () => ({ albums: state.titles }))],
 *       samples: (state) => state.titles.push('Low Water', 'Night Ferry'),
 *     });
 */
export interface Subject<State = unknown> {
  /** Added to the answer of GET `/features`. */
  features?: Json;
  /** The empty state that a test starts with. */
  state?(server: StandIn): State;
  routes(state: State, server: StandIn): Route[];
  /** Fills the state for `npm run dev`. The sample threads are already there. */
  samples?(state: State, server: StandIn): void;
  /** The same for the second sample server. */
  secondSamples?(state: State, server: StandIn): void;
  /** Called at every start of the server; the place for `server.timers.every`. */
  onStart?(state: State, server: StandIn): void;
  /** Called when an agent has finished a reply. */
  onReply?(state: State, server: StandIn, thread: SampleThread, reply: SampleMessage): void;
}

/** Infers the state's type from `state`, which must stand before the members that use it. */
export const defineSubject = <State = undefined>(subject: Subject<State>) => subject;
