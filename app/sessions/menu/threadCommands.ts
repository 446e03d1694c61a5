import type { NavigateFunction } from 'react-router';
import { handOffSession } from '~/core/api/conversations/conversations';
import type { QuietChoice } from '~/core/api/conversations/sessionMarks';
import { markThreadUnheard } from '~/core/api/speech/heard';
import { threadPath } from '~/core/links/threadLinks';
import { threadServer } from '~/core/net/routing/threadServers';
import { networkCapsFor, useNetworkCaps } from '~/core/phone/companion/networkCaps';
import { sessionActions } from '~/core/sessions/changes/actions';
import { type ActionResult, attempt, resultOf } from '~/core/sessions/changes/attempt';
import { autoRenameThread, renameThread } from '~/core/sessions/changes/rename';
import { projectLabel } from '~/core/sessions/projects';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { holdStartTime } from '~/core/sessions/threadOrder';
import { translate } from '~/i18n/runtime';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import type { ActionToggles } from './menuItemFor';
import { chatsFor, runOnEach, useSharedToggles } from './rowTarget';
import type { ThreadAction } from './threadActions';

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
  navigate: NavigateFunction;
  /** Handles an action's result, for a screen that does more, or less, than show its message. */
  showResult?: (action: ThreadAction, result: ActionResult) => void;
}

export const resultNote = ({ ok, message }: ActionResult): StatusNote | null =>
  message ? { text: message, failed: !ok } : null;

/** Runs an action for a screen. `progress` shows until the result replaces it. */
export async function runForHost(host: ActionHost, action: ThreadAction, job: Promise<ActionResult>, progress = '') {
  host.showNote(progress ? { text: progress } : null);
  const result = await job;
  if (host.showResult) host.showResult(action, result);
  else host.showNote(resultNote(result));
}

/** The changes that a thread's menu and sheets can make. Each reports its progress and result to the host. */
export function threadCommands({ session, title, row, rooms }: ActionTarget, host: ActionHost) {
  const run = (action: ThreadAction, job: Promise<ActionResult>, progress?: string) =>
    runForHost(host, action, job, progress);
  /** Runs an action on every chat that it changes. */
  const runOnAll = (action: ThreadAction, runOne: (chat: SessionRow) => Promise<ActionResult>, progress?: string) => {
    const newest = row ?? { session, title };
    return run(
      action,
      runOnEach(action, chatsFor(action, { row: newest, rooms: rooms ?? [newest] }), runOne),
      progress,
    );
  };
  const { mark, markRead, archive, exit, exitAndArchive, seal, cancelMove } = sessionActions;
  /** While the row isn't known, the server decides. */
  const holdStart = (chat: SessionRow) => row && holdStartTime(chat);

  function markUnheard() {
    return resultOf(markThreadUnheard(session, threadServer(session)), translate('thread.markedUnheard'));
  }

  function cancelPendingMove() {
    const { project, cwd } = row?.move_pending ?? {};
    return cancelMove(session, projectLabel(project || cwd || ''));
  }

  function handOff(agent: string) {
    return attempt({
      session,
      send: () => handOffSession(session, agent),
      keep({ handed_to }) {
        if (handed_to) void host.navigate(threadPath(handed_to));
        return {};
      },
      say: () => '',
      failed: 'thread.handoffFailed',
    });
  }

  /** The actions that need no further input, by id. */
  const immediate: Partial<Record<ThreadAction, () => Promise<void>>> = {
    top: () => runOnAll('top', (chat) => mark(chat.session, { top: true })),
    untop: () => runOnAll('untop', (chat) => mark(chat.session, { top: false })),
    'mark-unread': () => run('mark-unread', mark(session, { unread: true })),
    'mark-read': () => runOnAll('mark-read', (chat) => markRead(chat.session)),
    'mark-unheard': () => run('mark-unheard', markUnheard()),
    'cancel-move': () => run('cancel-move', cancelPendingMove()),
    exit: () => run('exit', exit(session)),
    'exit-archive': () => run('exit-archive', exitAndArchive(session)),
    archive: () => runOnAll('archive', (chat) => archive(chat.session, true)),
    unarchive: () => runOnAll('unarchive', (chat) => archive(chat.session, false)),
    seal: () => runOnAll('seal', (chat) => seal(chat.session, true), translate('threads.sealing')),
    unseal: () => runOnAll('unseal', (chat) => seal(chat.session, false), translate('threads.unsealing')),
  };

  return {
    immediate,
    quiet: (choice: QuietChoice) =>
      runOnAll('quiet', (chat) => sessionActions.quiet(chat.session, choice, holdStart(chat))),
    remind: (at: number | false) =>
      runOnAll('remind', (chat) =>
        at === false
          ? sessionActions.remind(chat.session, null)
          : sessionActions.remind(chat.session, at, holdStart(chat)),
      ),
    mute: (until: number | null | false) => runOnAll('mute', ({ session }) => sessionActions.mute(session, until)),
    speech: (level: string) => runOnAll('speech', ({ session }) => sessionActions.speech(session, level)),
    issue: (state: 'open' | 'done' | null, toForge = false) =>
      run('issue', sessionActions.issue(session, state, toForge)),
    move: (project: string) =>
      run(
        'move',
        sessionActions.move(session, project),
        translate('thread.movingTo', { project: projectLabel(project) }),
      ),
    handoff: (agent: string) => run('handoff', handOff(agent), translate('thread.handingOff')),
    rename: (name: string) => run('rename', renameThread(session, name), translate('thread.renaming')),
    autoRename: () => run('rename', autoRenameThread(session), translate('thread.thinkingOfName')),
    tags(tags: string[], personTags?: string[], auto?: string[]) {
      const person = row?.contact && personTags && { id: row.contact.id, tags: personTags };
      return run('tags', sessionActions.tags(session, tags, person, auto));
    },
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
