/*
 * Picks the sheet that belongs to an action's name and connects it to the command that carries the
 * action out. The target gives the thread and its row, `useActionToggles` its present state, and
 * `threadCommands` and `linkCommands` the functions to run. These are gathered before the switch,
 * so each case only chooses props. Nearly all callbacks pass through `closing`, which fixes the
 * order of closing and running.
 */
import { type ReactElement, useState } from 'react';
import { type NavigateFunction, useNavigate } from 'react-router';
import { openWhenShown } from '~/composer/composerBox';
import { captureTodoForThread, linkOrgToThread, type OrgHeading } from '~/core/api/organiser/org';
import { isBridgedSession, isPhoneSession } from '~/core/model/ids';
import { newChatPath } from '~/core/net/links/newChatPath';
import { threadPath } from '~/core/net/links/threadLinks';
import { serverOf } from '~/core/net/routing/threadServers';
import { attempt } from '~/core/sessions/changes/attempt';
import { boxOf } from '~/core/sessions/drafts/box';
import { newChatDraftKey } from '~/core/sessions/drafts/drafts';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { useQuietMarks } from '~/core/sessions/holds/holds';
import { knownProjects } from '~/core/sessions/projectLists';
import { hasSeveralServers } from '~/core/sessions/reads/across';
import { speechLevelOf } from '~/core/sessions/rows/rowKinds';
import { translate } from '~/i18n/runtime';
import { MuteSheet } from '~/sessions/holds/MuteSheet';
import { QuietSheet } from '~/sessions/holds/QuietSheet';
import { RemindSheet } from '~/sessions/holds/RemindSheet';
import { RenameSheet } from '~/sessions/naming/RenameSheet';
import { TagsSheet } from '~/sessions/naming/TagsSheet';
import { threadTags } from '~/sessions/naming/tags';
import { HandoffSheet } from '~/sessions/sheets/HandoffSheet';
import { IssueSheet } from '~/sessions/sheets/IssueSheet';
import { MoveSheet } from '~/sessions/sheets/MoveSheet';
import { ThreadLinkSheet } from '~/sessions/sheets/ThreadLinkSheet';
import { ThreadSpeechSheet } from '~/sessions/sheets/ThreadSpeechSheet';
import { naming, shared } from './rowTarget';
import type { SheetAction } from './threadActions';
import {
  type ActionHost,
  type ActionTarget,
  runForHost,
  threadCommands,
  useActionToggles,
  useThreadShares,
} from './threadCommands';

/** What the link sheet can do with a thread: mention it in another one, or tie it to a to-do. */
function linkCommands({ session, title }: ActionTarget, host: ActionHost, navigate: NavigateFunction) {
  // Shared by both ways of tying a to-do to the thread. They differ only in `send`, the request
  // that `attempt` is given together with the texts for success and failure.
  const link = (todo: string, send: () => Promise<unknown>) => {
    // A function, so the text is translated only when it is asked for.
    const say = () => translate('thread.linkedTodo', { title: todo });
    return runForHost(host, 'share', naming(todo, attempt({ session, send, say, failed: 'thread.notChanged' })));
  };
  return {
    /** Adds a reference to this thread to the other one's draft, and opens that. */
    shareInto(other: PickEntry | 'new', newChatTo?: string) {
      // A new chat has no session yet, so its draft is kept under a key of its own.
      const draftKey = other === 'new' ? newChatDraftKey : other.session;
      // The reference goes into the draft before the navigation below, so it is already there when
      // the other chat opens.
      boxOf(draftKey).refer(title, session, serverOf(session));
      openWhenShown(draftKey);
      // Only the thread’s own server knows what the reference means.
      const server = hasSeveralServers() && serverOf(session);
      // `newChatTo` wins over the path built here. For an existing thread, the title travels along
      // as route state.
      if (other === 'new') void navigate(newChatTo ?? newChatPath({ server }));
      else void navigate(threadPath(other.session), { state: { title: other.title } });
    },
    linkTodo: ({ path, at, title: todo }: OrgHeading) => link(todo, () => linkOrgToThread(path, at, todo, session)),
    newTodo: (text: string) => link(text, () => captureTodoForThread(text, session)),
  };
}

interface ThreadActionSheetProps {
  name: SheetAction;
  target: ActionTarget;
  host: ActionHost;
  /** The thread's project, where the screen knows it better than the row. */
  project?: string;
  /** Where the link sheet's "New chat" leads, on the thread's own server. */
  newChatTo?: string;
  /** Takes the thread that was picked for inserting. */
  onInsert?: (other: PickEntry) => void;
  /**
   * Used by the move sheet alone, which gets no such callback when this is absent.
   */
  onDocs?: () => void;
  onClose: () => void;
}

/** The sheet of an action, showing the thread's current state. A pick closes it and then runs the action. */
export function ThreadActionSheet(props: ThreadActionSheetProps): ReactElement {
  const { name, target, host, project, newChatTo, onInsert, onDocs, onClose } = props;
  const { session, title, row, rooms, live } = target;
  // The defaults turn a missing state into null, which the sheets read as nothing being set.
  const { muted = null, quiet = null, remind = null } = useActionToggles(target, host);
  const { quietRuleOf } = useQuietMarks();
  const shares = useThreadShares(target);
  // Read once, when the sheet opens, so the list of projects does not change under the user's
  // finger on a later render.
  const [projects] = useState(() => knownProjects([session]));
  const commands = threadCommands(target, host);
  // `useNavigate` is a hook, so it is called here on each render. Inside the switch, the order of
  // hooks would depend on `name`.
  const links = linkCommands(target, host, useNavigate());

  // Wraps a command so that the sheet closes before it runs, with the arguments passed on as they
  // came. Picking unmute calls `onClose()` and then `commands.mute(false)`. The command's result
  // is dropped, so a sheet cannot wait for it.
  const closing =
    <Args extends unknown[]>(command: (...args: Args) => unknown) =>
    (...args: Args) => {
      onClose();
      command(...args);
    };
  // Without `inserting`, the pick gets a reference to this thread. With it, the picked thread goes
  // to `onInsert` instead; `new` then does nothing, as there is no thread to insert.
  const pickThread = (other: PickEntry | 'new', inserting: boolean) => {
    if (!inserting) links.shareInto(other, newChatTo);
    else if (other !== 'new') onInsert?.(other);
  };

  const server = serverOf(session);
  const common = { title, onClose };
  // There is no default case. The return type excludes undefined, so under strict null checks a
  // new `SheetAction` without a case fails to compile.
  switch (name) {
    case 'quiet': {
      const rule = quietRuleOf(session, row?.quiet_rule);
      return <QuietSheet {...common} current={quiet} rule={rule} server={server} onPick={closing(commands.quiet)} />;
    }
    case 'remind':
      return <RemindSheet {...common} server={server} current={remind} onPick={closing(commands.remind)} />;
    case 'mute':
      return <MuteSheet {...common} server={server} current={muted} shares={shares} onPick={closing(commands.mute)} />;
    case 'speech':
      // A target with `rooms` stands for several chats, so the level is drawn from all of them and
      // `own` is true as soon as one has `speech_own`. Otherwise the single row forms the list,
      // and it may be absent.
      return (
        <ThreadSpeechSheet
          {...common}
          session={session}
          server={server}
          current={shared((rooms ?? [row]).map(speechLevelOf))}
          own={(rooms ?? [row]).some((chat) => chat?.speech_own)}
          fallback={row?.speech_fallback}
          onPick={closing(commands.speech)}
        />
      );
    case 'issue':
      return <IssueSheet {...common} current={row?.issue ?? null} onPick={closing(commands.issue)} />;
    case 'move':
      // `??` lets the screen's project win even when it is empty, and `||` then turns an empty one
      // into null. With `project` as an empty text and a row in `notes`, `current` is therefore
      // null and not `notes`.
      return (
        <MoveSheet
          {...common}
          current={(project ?? row?.project) || null}
          projects={projects}
          live={live}
          onDocs={onDocs && closing(onDocs)}
          onPick={closing(commands.move)}
        />
      );
    case 'handoff':
      return <HandoffSheet {...common} onPick={closing(commands.handoff)} />;
    case 'tags':
      return <TagsSheet {...common} session={session} {...threadTags(row)} onSave={closing(commands.tags)} />;
    case 'rename': {
      // A bridged chat can be renamed, but gets no `onAuto`, so no automatic name is requested for
      // it.
      const local = isBridgedSession(session);
      const onAuto = local ? undefined : closing(commands.autoRename);
      return <RenameSheet {...common} local={local} onSave={closing(commands.rename)} onAuto={onAuto} />;
    }
    // Both names open the same sheet; `both` is true for `link` only.
    case 'share':
    case 'link':
      return (
        <ThreadLinkSheet
          {...common}
          session={session}
          both={name === 'link'}
          onPick={closing(pickThread)}
          // No server knows a chat that the phone bridges by this id.
          onPickTodo={isPhoneSession(session) ? undefined : closing(links.linkTodo)}
          onNewTodo={closing(links.newTodo)}
        />
      );
  }
}
