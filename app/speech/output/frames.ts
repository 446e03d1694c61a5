import * as v from 'valibot';
import { given, list, maybe, text } from '~/lib/data/fields';

/** A number, which may come as text. */
const numberOr = (fallback: number) =>
  v.fallback(
    v.pipe(v.union([v.number(), v.pipe(v.string(), v.nonEmpty(), v.transform(Number))]), v.number(), v.finite()),
    fallback,
  );

const operation = v.variant('op', [
  v.object({ op: v.literal('load'), uri: v.string(), mode: text }),
  v.object({ op: v.picklist(['clear', 'stop', 'next', 'prev']) }),
  v.object({ op: v.picklist(['pos', 'remove']), i: numberOr(-1) }),
  v.object({ op: v.literal('seek'), t: numberOr(0) }),
  v.object({ op: v.picklist(['pause', 'mute']), on: given }),
  v.object({ op: v.literal('volume'), v: numberOr(100) }),
  v.object({ op: v.literal('speed'), v: numberOr(1) }),
]);

/** One thing that the server tells the page's player to do. */
export type PlayerOperation = v.InferOutput<typeof operation>;

/** A batch of operations from the server; those that this client does not know are left out. */
export const speechFrame = v.object({ ops: list(operation), seq: maybe(v.number()) });
