import type { Feed } from './Feed';
import type { StandIn } from './StandIn';

export type Loose = Record<string, unknown>;

export interface Asked {
  body: Loose;
  query: URLSearchParams;
  /** What the path's brackets hold. */
  parts: string[];
}

/** One path of the stand-in and what it answers. */
export interface Route {
  method: string;
  path: RegExp;
  /** Needs no credential. */
  open?: boolean;
  /** An answer's fields, or what is followed from now on. */
  answer(server: StandIn, asked: Asked): Loose | Feed | Promise<Loose>;
}

export const get = (path: string, answer: Route['answer'], open = false): Route => ({
  method: 'GET',
  path: new RegExp(`^${path}$`),
  answer,
  open,
});

export const post = (path: string, answer: Route['answer'], open = false): Route => ({
  ...get(path, answer, open),
  method: 'POST',
});
