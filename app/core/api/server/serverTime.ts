import * as v from 'valibot';
import { get } from '~/core/api/call';
import { isServerTimeKnown } from '~/core/net/routing/serverClock';

/** Asks a server for its time, unless one of its answers has told it. Without an answer, the last one counts. */
export async function askServerTime(at: string): Promise<void> {
  if (!isServerTimeKnown(at)) await get('/dashboard', v.object({}), { at }).catch(() => {});
}
