import type { SessionRow } from '~/core/model/sessionRow';
import { sessionActions } from '~/core/sessions/changes/actions';
import { runOnEach } from '~/sessions/menu/rowTarget';
import { actionName } from '~/sessions/menu/threadActions';

/** Takes back where the user has marked threads unread, which is kept by their servers. */
export async function takeBackUnread(marked: SessionRow[]): Promise<void> {
  const { ok, message } = await runOnEach(actionName('mark-read'), marked, ({ session }) =>
    sessionActions.mark(session, { unread: false }),
  );
  if (!ok) throw new Error(message);
}
