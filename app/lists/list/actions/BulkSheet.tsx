import type { QuietChoice } from '~/core/api/conversations/sessionMarks';
import { featuresVersion, threadHasFlag } from '~/core/net/features/features';
import { threadServer } from '~/core/net/routing/threadServers';
import { networkCapsFor, useNetworkCaps } from '~/core/phone/companion/networkCaps';
import { sessionActions } from '~/core/sessions/changes/actions';
import type { ActionResult } from '~/core/sessions/changes/attempt';
import { knownProjects } from '~/core/sessions/projects';
import { speechLevelOf } from '~/core/sessions/rows/rowKinds';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { holdStartTime } from '~/core/sessions/threadOrder';
import { useTranslate } from '~/i18n/runtime';
import { liveReaders, useStore } from '~/lib/store';
import { MuteSheet } from '~/sessions/holds/MuteSheet';
import { QuietSheet } from '~/sessions/holds/QuietSheet';
import { RemindSheet } from '~/sessions/holds/RemindSheet';
import { menuFacts, type RowTarget, shared, useSharedToggles } from '~/sessions/menu/rowTarget';
import { BulkMenuSheet } from '~/sessions/menu/ThreadMenuSheet';
import { bulkActionCounts, bulkThreadActions, type ThreadAction } from '~/sessions/menu/threadActions';
import { BulkTagsSheet } from '~/sessions/naming/BulkTagsSheet';
import { bulkTagsFor } from '~/sessions/naming/tags';
import { MoveSheet } from '~/sessions/sheets/MoveSheet';
import { ThreadSpeechSheet } from '~/sessions/sheets/ThreadSpeechSheet';
import { type BulkSheetName, bulkSheetNames, type ListActions } from './ListActions';

const { mark, markRead, exit, exitAndArchive, seal, quiet, mute, remind, speech, move, tags } = sessionActions;

/** The changes that can be made to several rows at once. */
function bulkCommands(actions: ListActions, targets: RowTarget[]) {
  const run = (action: ThreadAction, runOne: (row: SessionRow) => Promise<ActionResult>, on = targets) =>
    actions.runOnMany(action, on, runOne);

  /** The actions that need no further input, by id. */
  const immediate: Partial<Record<ThreadAction, () => Promise<void>>> = {
    'mark-read': () => run('mark-read', ({ session }) => markRead(session)),
    'mark-unread': () => run('mark-unread', ({ session }) => mark(session, { unread: true })),
    top: () => run('top', ({ session }) => mark(session, { top: true })),
    untop: () => run('untop', ({ session }) => mark(session, { top: false })),
    exit: () => run('exit', ({ session }) => exit(session)),
    'exit-archive': () => run('exit-archive', ({ session }) => exitAndArchive(session)),
    seal: () => run('seal', ({ session }) => seal(session, true)),
    unseal: () => run('unseal', ({ session }) => seal(session, false)),
    archive: () => actions.archiveMany(targets, true),
    unarchive: () => actions.archiveMany(targets, false),
  };

  return {
    immediate,
    quiet: (choice: QuietChoice) => run('quiet', (row) => quiet(row.session, choice, holdStartTime(row))),
    mute: (until: number | null | false) => run('mute', ({ session }) => mute(session, until)),
    remind: (at: number | false) =>
      run('remind', (row) => (at === false ? remind(row.session, null) : remind(row.session, at, holdStartTime(row)))),
    speech: (level: string) => run('speech', ({ session }) => speech(session, level)),
    move(project: string) {
      const elsewhere = targets.filter(({ row }) => row.project !== project);
      return run('move', ({ session }) => move(session, project), elsewhere);
    },
    tags: (add: string[], remove: string[]) =>
      run('tags', async (row) => {
        const changed = bulkTagsFor(row, add, remove);
        return changed ? tags(row.session, changed) : { ok: true, message: '' };
      }),
  };
}

const readers = liveReaders({ threadHasFlag }, featuresVersion);

interface BulkSheetProps {
  name: BulkSheetName | 'menu';
  targets: RowTarget[];
  actions: ListActions;
}

/** The menu of the ticked rows, or the sheet that one of its actions opens. */
export function BulkSheet({ name, targets, actions }: BulkSheetProps) {
  const t = useTranslate();
  const flags = useStore(readers);
  const caps = useNetworkCaps();
  const rows = targets.map(({ row }) => row);
  const sessions = rows.map(({ session }) => session);
  const server = shared(sessions.map(threadServer));
  const factsOf = (target: RowTarget) => menuFacts(target, flags.threadHasFlag(target.row.session, 'mute'));
  const facts = targets.map(factsOf);
  const commands = bulkCommands(actions, targets);
  const toggles = useSharedToggles(targets.flatMap(({ rooms }) => rooms));

  function pick(action: ThreadAction) {
    const fitting = targets.filter((target) => bulkThreadActions(factsOf(target)).includes(action));
    const sheet = bulkSheetNames.find((one) => one === action);
    if (!fitting.length) actions.closeSheet();
    else if (sheet) actions.sheet.set({ kind: 'bulk', name: sheet, targets: fitting });
    else void bulkCommands(actions, fitting).immediate[action]?.();
  }

  const common = { title: t('threads.bulkTitle', { count: rows.length }), onClose: actions.closeSheet };
  switch (name) {
    case 'quiet':
      return <QuietSheet {...common} current={null} rule={null} server={server} onPick={commands.quiet} />;
    case 'mute':
      return <MuteSheet {...common} current={null} onPick={commands.mute} />;
    case 'remind':
      return <RemindSheet {...common} current={null} onPick={commands.remind} />;
    case 'tags':
      return <BulkTagsSheet {...common} rows={rows} onSave={commands.tags} />;
    case 'speech':
      return (
        <ThreadSpeechSheet
          {...common}
          server={server}
          current={shared(rows.map(speechLevelOf))}
          own={rows.some(({ speech_own }) => speech_own)}
          onPick={commands.speech}
        />
      );
    case 'move':
      return (
        <MoveSheet
          {...common}
          current={shared(rows.map(({ project }) => project || undefined)) ?? null}
          projects={knownProjects(sessions)}
          live={facts.some(({ live }) => live)}
          onPick={commands.move}
        />
      );
    default:
      return (
        <BulkMenuSheet
          count={rows.length}
          items={bulkActionCounts(facts)}
          toggles={{
            ...toggles,
            muteOff: () => commands.mute(false),
            quietOff: () => commands.quiet(false),
          }}
          shares={shared(rows.map((row) => networkCapsFor(caps, row.session, row)))}
          onPick={pick}
          onClose={actions.closeSheet}
        />
      );
  }
}
