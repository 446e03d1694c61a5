import type { ActionToggles } from '~/sessions/menu/menuItemFor';
import { useSharedToggles } from './rowTarget';
import { type ActionHost, type ActionTarget, threadCommands } from './threadCommands';

/** The marks and holds in force on a thread, or on all chats of its row, with the commands that end them at once. */
export function useActionToggles(target: ActionTarget, host: ActionHost): ActionToggles {
  const { session, title, row = { session, title }, rooms = [row] } = target;
  const commands = threadCommands(target, host);
  return {
    ...useSharedToggles(rooms),
    muteOff: () => void commands.mute(false),
    quietOff: () => void commands.quiet(false),
  };
}
