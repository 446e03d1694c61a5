import { post, rawAnswer } from '~/core/net/call';
import { currentServerBase } from '~/core/servers/serverBase';

/** Best-effort reports to the server. Most callers ignore failures. */

/** Sends a trace of read-along highlighting. 404: the server doesn't accept traces, so stop sending them. */
export const sendFollowTrace = (trace: { session: string; sent: number; events: unknown[] }) =>
  post('/follow/trace', trace);

/** In which tone the user has sent a tidied message. */
export const reportTidySent = (session: string, intent: string) => post('/voice/tidy/sent', { session, intent });

/** Reports how the stories tray was laid out on the phone. */
export const reportStoriesTray = (report: Record<string, unknown>) =>
  post('/device/stories-tray-log', { report }, rawAnswer, { server: currentServerBase() });
