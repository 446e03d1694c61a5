/*
 * Shows the menu of one row, or the sheet of one of its actions. A pick that needs a sheet stores
 * the same target under the action's name, so RowSheet renders again and hands over to
 * ThreadActionSheet. Actions that belong to the list screen run from a table here, and the others
 * through threadCommands. Both report to the list's toast, the latter by way of host.
 */
import { openBubble, useBubblesAvailable } from '~/core/native/notify/bubbles';
import { useFeature } from '~/core/net/features/featureHooks';
import { serverOf } from '~/core/net/routing/threadServers';
import { canRename } from '~/core/phone/sync/localServer';
import { useUnheardCount } from '~/core/sessions/reads/unheard';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { translate } from '~/i18n/runtime';
import { rowFacts } from '~/sessions/menu/rowTarget';
import { ThreadActionSheet } from '~/sessions/menu/ThreadActionSheet';
import { ThreadMenuSheet } from '~/sessions/menu/ThreadMenuSheet';
import {
  isForScreen,
  opensSheet,
  type ScreenAction,
  type SheetAction,
  type ThreadAction,
  type ThreadFacts,
} from '~/sessions/menu/threadActions';
import { type ActionHost, threadCommands, useActionToggles, useThreadShares } from '~/sessions/menu/threadCommands';
import { markSessionHeard } from '~/speech/store/heardMarks';
import { isOnOtherServer, type ListActions, type MenuTarget } from './ListActions';

/**
 * The begin call clears the old toast before the system is asked. Only 'failed' is reported as a
 * failure; 'not_allowed' opens a sheet instead, and any other outcome says nothing.
 */
async function floatAsBubble(actions: ListActions, { row, title }: MenuTarget): Promise<void> {
  const end = actions.begin(`bubble:${row.session}`, title);
  const outcome = await openBubble(row.session, title, isRoom(row));
  // pick has closed the menu before this runs, so the sheet set here stays open.
  if (outcome === 'not_allowed') actions.sheet.set({ kind: 'bubble-blocked' });
  if (outcome === 'failed') end({ ok: false, message: translate('thread.bubbleFailed') });
}

/**
 * Picks by the count and by what the server can do. With 3 unheard and mark_heard_ids it gives
 * 'mark-heard'; with 0 and mark_thread_unheard, 'mark-unheard'. With 3 but no mark_heard_ids it
 * gives undefined.
 */
function useHeardAction(session: string, server: string): ThreadFacts['heardAction'] {
  const count = useUnheardCount(session);
  const canMarkHeard = useFeature('mark_heard_ids', server);
  const canMarkUnheard = useFeature('mark_thread_unheard', server);
  if (count && canMarkHeard) return 'mark-heard';
  // Compared with 0 and not just tested for falsy, so a count that is undefined offers neither
  // action.
  return count === 0 && canMarkUnheard ? 'mark-unheard' : undefined;
}

interface RowSheetProps {
  name: SheetAction | 'menu';
  target: MenuTarget;
  actions: ListActions;
  /** The list's own: an action may end after its sheet has closed. */
  follow: ActionHost['follow'];
}

/** The menu of one row, or the sheet that one of its actions opens. */
export function RowSheet({ name, target, actions, follow }: RowSheetProps) {
  const { row, rooms, title } = target;
  const { session } = row;
  const server = serverOf(session);
  const facts = rowFacts(target);
  const canMute = useFeature('mute', server);
  const thread = { session, title, row, rooms, live: facts.live };
  const host: ActionHost = {
    follow,
    isList: true,
    // A null note clears the toast.
    showNote: (note) => actions.toast.set(note ?? undefined),
    begin: (action) => actions.beginOnRow(action, session, title),
  };
  const toggles = useActionToggles(thread, host);
  const shares = useThreadShares(thread);
  // The hook comes first in the condition, so it is called on every render whichever server the
  // row is on.
  const bubble = useBubblesAvailable() && !isOnOtherServer(row);
  const heardAction = useHeardAction(session, server);
  // This return must stay below all hooks: name changes from 'menu' to an action while the
  // component may stay mounted, and React needs the same hooks in each render.
  if (name !== 'menu')
    return <ThreadActionSheet name={name} target={thread} host={host} onClose={actions.closeSheet} />;

  const commands = threadCommands(thread, host);
  // The Record type makes the compiler demand an entry here for each new ScreenAction.
  const own: Record<ScreenAction, () => unknown> = {
    // The selection holds chats and not rows, so all chats of the row are added.
    select: () => actions.select(rooms.map((room) => room.session)),
    'mark-heard': () => markSessionHeard(session),
    bubble: () => floatAsBubble(actions, target),
  };
  function pick(action: ThreadAction) {
    // A toast left from an earlier action would otherwise stay beside the new sheet.
    actions.clearToast();
    // Set before the action runs, because floating a bubble may open a sheet of its own, which a
    // later close would take away.
    actions.sheet.set(opensSheet(action) ? { kind: 'row', name: action, target } : undefined);
    if (isForScreen(action)) own[action]();
    else void commands.run(action);
  }
  // The row of several chats has the person's name, which no chat's title changes.
  const showsTitle = rooms.length < 2;
  // The facts that depend on the screen or on hooks come after the spread, so they win over those
  // of rowFacts.
  return (
    <ThreadMenuSheet
      title={title}
      facts={{
        ...facts,
        canMute,
        canRename: showsTitle && canRename(session),
        heardAction,
        bubble,
        inList: true,
        onAgentPage: false,
      }}
      toggles={toggles}
      shares={shares}
      onPick={pick}
      onClose={actions.closeSheet}
    />
  );
}
