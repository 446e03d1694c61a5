import type { Pace } from '../habits/pace';
import type { StandIn } from '../StandIn';
import { type Answer, HttpError, type Json } from './answers';
import type { FeedEvent } from './Feed';
import type { SeenRequest } from './requests';

/** What a route's handler gets. */
export interface RouteRequest extends Omit<SeenRequest, 'query'> {
  query: URLSearchParams;
  /** The values of the path's `:name` (one segment) and `*name` (the rest). */
  params: Record<string, string>;
}

/** Returning nothing answers `{ ok: true }`. */
// biome-ignore lint/suspicious/noConfusingVoidType: `undefined` would reject handlers that have no return statement
type Handler = (request: RouteRequest, server: StandIn) => Answer | void | Promise<Answer | void>;

interface RouteOptions {
  /** Needs no token. */
  public?: boolean;
  /** Answers 403 unless the server's `role` is "admin". */
  adminOnly?: boolean;
  /** Matches only requests that have this query parameter. */
  withQuery?: string;
  /** Where it shows a change later than others, how much later. */
  behind?: keyof Pace;
  /** Adds its fields to the answer of another subject's route, for shared answers such as `/dashboard`. */
  addsFields?: boolean;
}

export interface Route extends RouteOptions {
  method: string;
  path: string;
  pattern: RegExp;
  handle: Handler;
}

function toPattern(path: string): RegExp {
  const source = path
    .replaceAll('.', '\\.')
    .replace(/:(\w+)/g, '(?<$1>[^/]+)')
    .replace(/\*(\w+)/g, '(?<$1>.+)');
  return new RegExp(`^${source}$`);
}

const routeFor =
  (method: string) =>
  (path: string, handle: Handler = () => {}, options: RouteOptions = {}): Route => ({
    ...options,
    method,
    path,
    pattern: toPattern(path),
    handle,
  });

export const get = routeFor('GET');
export const post = routeFor('POST');
export const put = routeFor('PUT');

/** Serves `/sessions/events?<name>=…` from `server.feed(name)`. A new client first gets `firstEvents`. */
export const sessionEvents = (name: string, firstEvents: (request: RouteRequest) => FeedEvent[] = () => []): Route =>
  get('/sessions/events', (request, server) => server.feed(name).subscribe(...firstEvents(request)), {
    withQuery: name,
  });

/** Runs the route that matches a request. A path without parameters wins; otherwise the later route does. */
export async function dispatch(server: StandIn, routes: Route[], request: SeenRequest): Promise<Answer> {
  const { method, path } = request;
  const query = new URLSearchParams(request.query);
  const matching = routes.filter(
    (route) => route.method === method && route.pattern.test(path) && (!route.withQuery || query.has(route.withQuery)),
  );
  const owners = matching.filter((route) => !route.addsFields);
  const owner = owners.findLast((route) => route.path === path) ?? owners.at(-1);
  if (!owner) {
    server.unrouted.add(`${method} ${path}`);
    throw new HttpError(404, 'no such route');
  }
  if (!owner.public && !server.accepts(request.bearer)) throw new HttpError(401, 'not signed in');
  if (owner.adminOnly && server.role !== 'admin') throw new HttpError(403, 'only an admin may do this');

  const run = async (route: Route) => {
    const params = { ...route.pattern.exec(path)?.groups };
    const answer = (await route.handle({ ...request, query, params }, server)) ?? {};
    return server.changeFields(answer, route.path) as Answer;
  };
  const answer = async () => {
    let all = await run(owner);
    for (const route of matching) if (route.addsFields) all = { ...all, ...(await run(route)) };
    return all;
  };
  if (!owner.behind) return answer();
  return server.behind.read(`${request.bearer} ${path}?${request.query}`, owner.behind, answer as () => Promise<Json>);
}
