import { withQuery } from '~/core/api/call';
import { threadServer } from '~/core/net/routing/threadServers';
import { stripBasePath } from '~/core/pairing/serverBase';
import { withoutEnd } from '~/lib/text';

/** Whether the user is still on the new-chat screen. */
export const isOnNewChat = () => withoutEnd(stripBasePath(location.pathname), '/') === '/new';

/** Where a new chat begins beside a thread: on the same server. */
export const newChatBeside = (session: string, cwd: string | undefined): string =>
  withQuery('/new', { cwd: cwd || undefined, server: threadServer(session) });
