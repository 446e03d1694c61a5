/*
 * Carries out the action behind a chip and turns its outcome into a status note. The exported
 * function calls run, which picks by kind: open a file or target, read a document aloud, play
 * music, start a task, or hand over to runAppAction for the app's own verbs. Failures thrown
 * anywhere on that path end in one catch, which words them with the action's label. An undefined
 * result means that there is nothing to tell.
 */
import { newChatBeside } from '~/conversation/new/route';
import { runSessionTask } from '~/core/api/conversations/conversations';
import { sendMusicAction } from '~/core/api/media/music';
import { errorText } from '~/core/model/apiError';
import { baseName } from '~/core/model/sharedFiles';
import { openExternal } from '~/core/native/links';
import { serverTime } from '~/core/net/routing/serverClock';
import { serverOf } from '~/core/net/routing/threadServers';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { quietSession, remindSession } from '~/core/sessions/changes/holdSession';
import { renameThread } from '~/core/sessions/changes/rename';
import { knownSession } from '~/core/sessions/rows/knownSessions';
import { holdStartTime } from '~/core/sessions/threadOrder';
import type { ReplyAction } from '~/core/thread/state';
import { openSessionPath } from '~/files/chips/openSessionPath';
import { translate } from '~/i18n/runtime';
import { isAppPath } from '~/lib/text';
import type { Followed } from '~/shell/notices/useFollow';
import type { StatusNote } from '~/shell/notices/useStatusNote';
import { readAloud } from '~/speech/listen/readAloud';

interface ReplyActionDeps {
  session: string;
  /** The reply that offers the action. */
  reply: string;
  /** The press that began it. */
  followed: Pick<Followed, 'isAwaited' | 'goTo'>;
  /** Has the agent compact the conversation. */
  compact: () => void;
}

async function open(action: ReplyAction, { session, followed }: ReplyActionDeps): Promise<void> {
  const { file } = action;
  const target = String(action.target ?? '');
  if (file) await openSessionPath(session, { ...file, name: baseName(file.path) }, followed);
  else if (isAppPath(target)) followed.goTo({ path: target });
  else if (/^https:\/\//i.test(target) && followed.isAwaited()) await openExternal(target);
}

/** Runs an action of the app itself. A reminder without a time does nothing. */
async function runAppAction(action: ReplyAction, deps: ReplyActionDeps): Promise<ActionResult | undefined> {
  const { verb, seconds } = action;
  const target = String(action.target ?? '');
  const { session } = deps;
  const row = knownSession(session);
  // Stays without a start time when the session is not known here.
  const from = row && holdStartTime(row);
  // The server's clock is used, in whole seconds. At 1,700,000,000,900 ms and with 600 seconds,
  // until is 1,700,000,600. The test is for undefined, so 0 seconds still counts as a time and
  // does not become null.
  const until = seconds === undefined ? null : Math.floor(serverTime(session) / 1_000) + seconds;
  switch (verb) {
    case 'new':
      deps.followed.goTo({ path: newChatBeside(session, target) });
      return undefined;
    case 'compact':
      deps.compact();
      return undefined;
    case 'remind':
      // Null means no end for a quiet, but a reminder has to have a moment, so it is not sent
      // without one.
      return until === null ? undefined : remindSession(session, until, from);
    case 'quiet':
      return quietSession(session, until, from);
    case 'rename':
      return renameThread(session, target);
    default:
      return undefined;
  }
}

async function run(action: ReplyAction, deps: ReplyActionDeps): Promise<StatusNote | undefined> {
  const { kind, label, target = '', file } = action;
  // Comes before the switch because listening also opens the document there. If reading aloud
  // fails, the error skips the opening.
  if (kind === 'listen' && file?.kind === 'doc') await readAloud(file.path, serverOf(deps.session));
  switch (kind) {
    case 'open':
    case 'listen':
      await open(action, deps);
      return undefined;
    case 'play':
      await sendMusicAction('play', { play: target });
      return { text: translate('composer.actionPlaying', { what: target }) };
    case 'task':
      await runSessionTask(deps.session, target, deps.reply);
      return { text: translate('composer.actionStarted', { label }) };
    case 'app': {
      const result = await runAppAction(action, deps);
      // Verbs that only navigate or compact return no result, and so no note. For the others, a
      // result that is not ok becomes a failed note without anything being thrown.
      return result && { text: result.message, failed: !result.ok };
    }
    // A kind that is not listed does nothing and reports nothing.
    default:
      return undefined;
  }
}

/** Runs an action chip. Resolves to the note to show, if any; never rejects. */
export const runReplyAction = (action: ReplyAction, deps: ReplyActionDeps): Promise<StatusNote | undefined> =>
  run(action, deps).catch((error) => ({
    text: translate('composer.actionFailed', { label: action.label, why: errorText(error) }),
    failed: true,
  }));
