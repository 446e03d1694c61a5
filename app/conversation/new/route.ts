import { stripBasePath } from '~/core/pairing/serverBase';
import { withoutEnd } from '~/lib/text';

/** Whether the user is still on the new-chat screen. */
export const isOnNewChat = () => withoutEnd(stripBasePath(location.pathname), '/') === '/new';
