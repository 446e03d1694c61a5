import * as v from 'valibot';
import { listenRequest } from '~/core/speech/listenRequest';
import { flag, maybe, text } from '~/lib/data/fields';

const arrival = v.object({
  /** Shown until the thread's own title is known. */
  title: text,
  /** The first status note. */
  notice: text,
  /** The chat was only just started. */
  fresh: flag,
  /** The folder that the chat was started in. */
  cwd: text,
  /** A request to start listening. */
  start: maybe(listenRequest),
});

/** What the screen that opened a thread passes along in the navigation state. */
export type Arrival = v.InferOutput<typeof arrival>;

export const readArrival = (state: unknown): Arrival => v.parse(arrival, v.is(v.object({}), state) ? state : {});
