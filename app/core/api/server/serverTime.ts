import * as v from 'valibot';
import { get } from '~/core/api/call';
import { noteServerTime } from '~/core/net/routing/serverClock';
import { maybe, number } from '~/lib/data/fields';
import { nowSeconds } from '~/lib/time';

/** Asks a server for its time, before it is told until when something shall hold. Without an answer, the last one counts. */
export async function askServerTime(at: string): Promise<void> {
  const askedAt = nowSeconds();
  const answer = await get('/dashboard', v.object({ at: maybe(number) }), { at }).catch(() => undefined);
  if (answer?.at) noteServerTime(at, answer.at, askedAt);
}
