import { post, rawAnswer, toServer } from '~/core/api/call';
import { threadServer } from '~/core/net/routing/threadServers';

/** Reports which question of a set the user has reached. Best effort: failures are ignored. */
export const reportAskPart = (session: string, toolUse: string, part: number): Promise<unknown> =>
  post('/session/ask/part', { tool_use_id: toolUse, part }, rawAnswer, toServer(threadServer(session))).catch(() => {});
