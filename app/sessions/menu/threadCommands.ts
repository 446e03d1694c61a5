import { handOffSession } from '~/core/api/conversations/conversations';
import type { QuietChoice } from '~/core/api/conversations/sessionMarks';
import type { SessionRow } from '~/core/model/sessionRow';
import { threadPath } from '~/core/net/links/threadLinks';
import { networkCapsFor, useNetworkCaps } from '~/core/phone/companion/networkCaps';
import { sessionActions } from '~/core/sessions/changes/actions';
import { type ActionResult, attempt } from '~/core/sessions/changes/attempt';
import { autoRenameThread, renameThread } from '~/core/sessions/changes/rename';
import { projectLabel } from '~/core/sessions/projects';
import { holdStartTime } from '~/core/sessions/threadOrder';
import { translate } from '~/i18n/runtime';
import { changeTags } from '~/sessions/naming/changeTags';
import type { TagsChange } from '~/sessions/naming/tags';
import type { Followed } from '~/shell/notices/useFollow';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { type ActionOutcome, chatsFor, naming, runWithUndo, useSharedToggles } from './rowTarget';
import { type ActionToggles, type RunAction, type ThreadAction, threadActions } from './threadActions';

/** The thread that a menu or sheet is about. */
export interface ActionTarget {
  session: string;
  title: string;
  row: SessionRow | undefined;
  /** Its session is running. */
  live: boolean;
  /** All the chats that its row in a list stands for. */
  rooms?: SessionRow[];
}

/** The screen that offers the actions. */
export interface ActionHost {
  showNote: (note: StatusNote | null) => void;
  /** Call it when something begins that leads elsewhere. */
  follow: () => Followed;
  /** It shows a new name at once. */
  isList?: true;
  /** Called when an action or its Undo begins. What it returns handles the result. */
  begin: (action: ThreadAction, isUndo: boolean) => (result: ActionOutcome) => void;
}

export function resultNote({ ok, message, undo }: ActionOutcome): StatusNote | null {
  const act = undo && { label: translate('home.undo'), testId: 'undo-action', run: undo };
  return message ? { text: message, failed: !ok, act } : null;
}

/** Call it when an action begins on a screen. What it returns takes the place of `progress`. */
function beginOn(host: ActionHost, action: ThreadAction, progress = '', isUndo = false) {
  const end = host.begin(action, isUndo);
  host.showNote(progress ? { text: progress } : null);
  return end;
}

/** Runs something for a screen that isn't done to the thread itself. */
export async function runForHost(host: ActionHost, action: ThreadAction, job: Promise<ActionResult>) {
  const end = beginOn(host, action);
  end(await job);
}

/** What the sheets of one thread, or of several, change on each chat. */
export const sheetCommands = (
  run: (action: ThreadAction, runOne: RunAction, undo?: RunAction) => Promise<void>,
  startOf: (chat: SessionRow) => number | undefined = holdStartTime,
) => ({
  quiet: (choice: QuietChoice) => run('quiet', (chat) => sessionActions.quiet(chat.session, choice, startOf(chat))),
  remind: (at: number | false) =>
    run('remind', (chat) =>
      at === false ? sessionActions.remind(chat.session, null) : sessionActions.remind(chat.session, at, startOf(chat)),
    ),
  mute: (until: number | null | false) => run('mute', ({ session }) => sessionActions.mute(session, until)),
  speech: (level: string) => run('speech', ({ session }) => sessionActions.speech(session, level)),
  tags(change: TagsChange) {
    const { run: runOne, undo } = changeTags(change);
    return run('tags', runOne, undo);
  },
});

/** The changes that a thread's menu and sheets can make. Each reports its progress and result to the host. */
export function threadCommands({ session, title, row, rooms }: ActionTarget, host: ActionHost) {
  const newest = row ?? { session, title };
  const run = (action: ThreadAction, does: RunAction, undo = threadActions[action].undo, progress?: string) => {
    const chats = chatsFor(action, { row: newest, rooms: rooms ?? [newest] });
    const { progress: usual } = threadActions[action];
    return runWithUndo({ action, chats, does, undo }, ({ isUndo }) =>
      beginOn(host, action, progress ?? (usual && translate(usual)), isUndo),
    );
  };

  const handOff = (agent: string) => {
    const followed = host.follow();
    return attempt({
      session,
      send: () => handOffSession(session, agent),
      keep({ handed_to }) {
        const offer = translate('newChat.ready', { words: title });
        if (handed_to) followed.goTo({ path: threadPath(handed_to), offer });
        return {};
      },
      say: () => '',
      failed: 'thread.handoffFailed',
    });
  };

  return {
    /** Runs an action that needs no further input. */
    async run(action: ThreadAction): Promise<void> {
      const { does } = threadActions[action];
      if (typeof does === 'function') await run(action, does);
    },
    // While the row isn't known, the server decides when a hold starts.
    ...sheetCommands(run, (chat) => row && holdStartTime(chat)),
    issue: (state: 'open' | 'done' | null, toForge = false) =>
      run('issue', () => sessionActions.issue(session, state, toForge)),
    move: (project: string) =>
      run(
        'move',
        () => sessionActions.move(session, project),
        undefined,
        translate('thread.movingTo', { project: projectLabel(project) }),
      ),
    handoff: (agent: string) => run('handoff', () => handOff(agent)),
    rename: (name: string) =>
      run('rename', () => naming(name, renameThread(session, name)), undefined, host.isList && ''),
    autoRename: () => run('rename', () => autoRenameThread(session), undefined, translate('thread.thinkingOfName')),
  };
}

/** How a chat's actions reach its network; null unless the phone bridges it. */
export const useThreadShares = ({ session, row }: ActionTarget) => networkCapsFor(useNetworkCaps(), session, row);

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
