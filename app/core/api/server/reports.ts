import { post } from '~/core/api/call';

/** What the app tells a server by the way. Nothing depends on it, so most callers let a failure pass. */

/** How following a reply along went. 404: the server takes no such traces, and need not be sent more. */
export const sendFollowTrace = (trace: { session: string; sent: number; events: unknown[] }) =>
  post('/follow/trace', trace);

/** In which tone the user has sent a tidied message. */
export const reportTidySent = (session: string, intent: string) => post('/voice/tidy/sent', { session, intent });

/** How the tray of stories came out on the phone. */
export const reportStoriesTray = (report: Record<string, unknown>) => post('/device/stories-tray-log', { report });
