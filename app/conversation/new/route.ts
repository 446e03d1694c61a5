import { withQuery } from '~/core/api/call';
import { threadServer } from '~/core/net/routing/threadServers';
import { stripBasePath } from '~/core/pairing/serverBase';
import { withoutEnd } from '~/lib/text';
import { isBubble, withNewBubble } from '~/shell/bubble/bubble';

/** Whether the user is still on the new-chat screen. */
export const isOnNewChat = () => withoutEnd(stripBasePath(location.pathname), '/') === '/new';

/** Where a new chat begins beside a thread: on the same server, and as a bubble of its own if this page is one. */
export function newChatBeside(session: string, cwd: string | undefined): string {
  const path = withQuery('/new', { cwd: cwd || undefined, server: threadServer(session) });
  return isBubble() ? withNewBubble(path) : path;
}
