import { apiRequest } from '~/core/net/request';
import { threadServer } from '~/core/net/threadServers';

/** Tells which question of a set the user has come to. Nothing depends on it, so a failure is nobody's business. */
export const reportAskPart = (session: string, toolUse: string, part: number): Promise<unknown> =>
  apiRequest(
    'POST',
    '/session/ask/part',
    { tool_use_id: toolUse, part },
    { at: threadServer(session) ?? undefined },
  ).catch(() => {});
