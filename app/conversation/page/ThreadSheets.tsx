/*
 * Picks and renders the one sheet that is open on a thread page, from a table keyed by sheet name.
 * Some entries load a sheet that takes the sheet's props directly; the others are small adapters
 * that read the thread page's context and the menu hooks, and turn them into the props of a more
 * general sheet. All of them must render inside the thread page's context, and they close through
 * the `onClose` that the page hands down.
 */
import { type ComponentType, useEffect } from 'react';
import { useNavigate } from 'react-router';
import { type ThreadSheet, type ThreadSheetProps, useThreadPage } from '~/conversation/context/pageContext';
import { useMenuActions } from '~/conversation/menu/useMenuActions';
import { usePageActionHost } from '~/conversation/menu/usePageActionHost';
import { useRunThreadAction } from '~/conversation/menu/useRunThreadAction';
import { ReadReceiptItems } from '~/conversation/voice/marks/ReadReceiptKeys';
import { refTo } from '~/core/api/conversations/refs';
import type { PickEntry } from '~/core/sessions/drafts/picker';
import { useServerRestart, useSessionStates } from '~/core/sessions/reads/states';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { lazyPart } from '~/lib/async/lazyPart';
import { inViewActions } from '~/sessions/menu/threadActions';
import { threadCommands, useThreadShares } from '~/sessions/menu/threadCommands';
import { openChatMenu } from '~/shell/nav/Nav';

/**
 * These are made once at module level, so each keeps its identity between renders; made inside a
 * component, they would mount anew each time. The import sits in a function, so that loading this
 * module doesn't load the sheets.
 */
const LazyInViewSheet = lazyPart(async () => (await import('~/sessions/menu/InViewSheet')).InViewSheet);
const LazyOpenThreadsSheet = lazyPart(
  async () => (await import('~/sessions/overview/OpenThreadsSheet')).OpenThreadsSheet,
);
const LazyProjectStateSheet = lazyPart(
  async () => (await import('~/sessions/overview/ProjectStateSheet')).ProjectStateSheet,
);
const LazyRelatedThreadsSheet = lazyPart(
  async () => (await import('~/sessions/overview/RelatedThreadsSheet')).RelatedThreadsSheet,
);
const LazyRepoSheet = lazyPart(async () => (await import('~/sessions/repo/RepoSheet')).RepoSheet);
const LazyRestartSheet = lazyPart(async () => (await import('~/sessions/overview/RestartSheet')).RestartSheet);
const LazyThreadActionSheet = lazyPart(
  async () => (await import('~/sessions/menu/ThreadActionSheet')).ThreadActionSheet,
);

/** The sheet of any of the menu's actions. */
function ActionSheet({ sheet, onClose }: ThreadSheetProps<'action'>) {
  const { project, newChatTo, docsLink, composer } = useThreadPage();
  const { target, host } = usePageActionHost();
  const navigate = useNavigate();
  // A picked thread is put into this thread's composer as a reference made from its title and
  // session.
  const insert = ({ session, title }: PickEntry) => composer.handle.insert(refTo(title, session));
  return (
    <LazyThreadActionSheet
      name={sheet.action}
      target={target}
      host={host}
      project={project}
      newChatTo={newChatTo}
      onInsert={insert}
      onDocs={docsLink ? () => navigate(docsLink) : undefined}
      onClose={onClose}
    />
  );
}

/** What changes how the thread shows in the lists. Back leads to the menu that opened it. */
function InView({ onClose }: ThreadSheetProps<'inView'>) {
  const { target } = usePageActionHost();
  const shares = useThreadShares(target);
  const listActions = useMenuActions();
  const runThreadAction = useRunThreadAction();
  // The sheet closes before the chat menu opens, so the two are not open together.
  const back = () => {
    onClose();
    openChatMenu();
  };
  // Only an explicit `false` in `mark_carried` sets `markHereOnly`; a missing row or field does
  // not. The read receipts are offered in rooms alone.
  return (
    <LazyInViewSheet
      title={target.title}
      items={inViewActions(listActions())}
      markHereOnly={target.row?.mark_carried === false}
      shares={shares}
      onPick={runThreadAction}
      onBack={back}
      onClose={onClose}
    >
      {isRoom(target.row) && <ReadReceiptItems onClose={onClose} />}
    </LazyInViewSheet>
  );
}

function ProjectState({ onClose }: ThreadSheetProps<'projectState'>) {
  // A thread may have no project or state. Both become empty strings for the sheet.
  const { session, project = '', state } = useThreadPage();
  const states = useSessionStates();
  return (
    <LazyProjectStateSheet session={session} project={project} state={state ?? ''} states={states} onClose={onClose} />
  );
}

/** What the user asks there goes into the composer. */
function Repo({ onClose }: ThreadSheetProps<'repo'>) {
  // For a sealed thread the issue is withheld and the command to change it is left out, while
  // asking about the repo still works.
  const { session, row, sealed, composer } = useThreadPage();
  const { target, host } = usePageActionHost();
  return (
    <LazyRepoSheet
      session={session}
      issue={sealed ? null : (row?.issue ?? null)}
      onAsk={(text) => composer.handle.insert(text, true)}
      onIssue={sealed ? undefined : threadCommands(target, host).issue}
      onClose={onClose}
    />
  );
}

/** What a restart waits for. It closes when the restart is over, so that the next one does not reopen it. */
function Restart({ onClose }: ThreadSheetProps<'restart'>) {
  const { session } = useThreadPage();
  const restart = useServerRestart(session);
  // This also closes the sheet at once if it is opened when no restart is pending. Running again
  // on a new `onClose` does no harm, since it acts only when `restart` is empty.
  useEffect(() => {
    if (!restart) onClose();
  }, [restart, onClose]);
  return restart && <LazyRestartSheet restart={restart} here={session} onClose={onClose} />;
}

/**
 * The mapped type ties each name to a component that takes that sheet's props, so a new sheet name
 * without an entry here fails the type check.
 */
const sheets: { [Name in ThreadSheet['name']]: ComponentType<ThreadSheetProps<Name>> } = {
  context: lazyPart(async () => (await import('~/conversation/header/ContextSheet')).ContextSheet),
  groupInfo: lazyPart(async () => (await import('~/conversation/rooms/GroupInfoSheet')).GroupInfoSheet),
  roomContact: lazyPart(async () => (await import('~/conversation/rooms/RoomContactSheet')).RoomContactSheet),
  delegate: lazyPart(async () => (await import('~/conversation/rooms/DelegateSheet')).DelegateSheet),
  continueIn: lazyPart(async () => (await import('~/conversation/rooms/ContinueInSheet')).ContinueInSheet),
  action: ActionSheet,
  inView: InView,
  // This arrow and the next are rendered as components, not called as functions, which is why they
  // may use a hook.
  related: ({ onClose }) => <LazyRelatedThreadsSheet session={useThreadPage().session} onClose={onClose} />,
  openThreads: ({ onClose }) => <LazyOpenThreadsSheet here={useThreadPage().session} onClose={onClose} />,
  projectState: ProjectState,
  restart: Restart,
  repo: Repo,
  usage: lazyPart(async () => (await import('~/sessions/usage/UsageSheet')).UsageSheet),
  bubbleBlocked: lazyPart(async () => (await import('~/sessions/menu/BubbleBlockedSheet')).BubbleBlockedSheet),
};

/** Shows the sheet that is open on a thread page. The code of each loads when it is first opened. */
export function ThreadSheets<Name extends ThreadSheet['name']>({ sheet, onClose }: ThreadSheetProps<Name>) {
  // The cast keeps the link between the name and its props, which the type checker would otherwise
  // lose in the lookup.
  const Open: ComponentType<ThreadSheetProps<Name>> = sheets[sheet.name as Name];
  // Action sheets share one component, so the action itself is the key: going from one action to
  // another mounts a fresh sheet instead of carrying over the state of the last.
  return <Open key={'action' in sheet ? sheet.action : sheet.name} sheet={sheet} onClose={onClose} />;
}
