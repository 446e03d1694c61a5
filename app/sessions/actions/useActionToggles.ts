import { useQuietMarks } from '~/core/sessions/holds/holds';
import { useMutes } from '~/core/sessions/holds/mutes';
import type { ActionToggles } from '~/sessions/menu/menuItemFor';
import { type ActionHost, type ActionTarget, threadCommands } from './threadCommands';

/** The marks and holds in force on a thread, with the commands that end them at once. */
export function useActionToggles(target: ActionTarget, host: ActionHost): ActionToggles {
  const { session, row } = target;
  const { holdOf, reminderOf } = useQuietMarks();
  const { currentMute } = useMutes();
  const commands = threadCommands(target, host);
  const hold = holdOf(session, row?.quiet);
  return {
    markHereOnly: row?.mark_carried === false,
    markedUnread: row?.marked_unread,
    muted: currentMute(session, row?.muted),
    quiet: hold?.remind ? null : hold,
    remind: reminderOf(session, row?.remind),
    muteOff: () => void commands.mute(false),
    quietOff: () => void commands.quiet(false),
  };
}
