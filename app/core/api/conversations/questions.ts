import { post, toServer, whole } from '~/core/api/call';
import { threadServer } from '~/core/net/routing/threadServers';

/** Tells which question of a set the user has come to. Nothing depends on it, so a failure is nobody's business. */
export const reportAskPart = (session: string, toolUse: string, part: number): Promise<unknown> =>
  post('/session/ask/part', { tool_use_id: toolUse, part }, whole, toServer(threadServer(session))).catch(() => {});
