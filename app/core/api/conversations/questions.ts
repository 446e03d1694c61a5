import { post, rawAnswer } from '~/core/net/call';
import type { Id } from '~/lib/data/fields';

/** Reports which question of a set the user has reached. Best effort: failures are ignored. */
export const reportAskPart = (session: string, toolUse: Id, part: number): Promise<unknown> =>
  post('/session/ask/part', { tool_use_id: toolUse, part }, rawAnswer, { session }).catch(() => {});
