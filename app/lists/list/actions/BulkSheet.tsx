import type { ReactElement } from 'react';
import { featuresVersion, threadHasFlag } from '~/core/net/features/features';
import { serverOf } from '~/core/net/routing/threadServers';
import { networkCapsFor, useNetworkCaps } from '~/core/phone/companion/networkCaps';
import { sessionActions } from '~/core/sessions/changes/actions';
import { knownProjects } from '~/core/sessions/projects';
import { speechLevelOf } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { liveReaders, useStore } from '~/lib/store';
import { MuteSheet } from '~/sessions/holds/MuteSheet';
import { QuietSheet } from '~/sessions/holds/QuietSheet';
import { RemindSheet } from '~/sessions/holds/RemindSheet';
import { menuFacts, type RowTarget, shared, useSharedToggles } from '~/sessions/menu/rowTarget';
import { BulkMenuSheet } from '~/sessions/menu/ThreadMenuSheet';
import {
  type BulkSheetAction,
  bulkActionCounts,
  bulkThreadActions,
  opensBulkSheet,
  type RunAction,
  type ThreadAction,
} from '~/sessions/menu/threadActions';
import { naming, sheetCommands } from '~/sessions/menu/threadCommands';
import { BulkTagsSheet } from '~/sessions/naming/BulkTagsSheet';
import { bulkTagsFor } from '~/sessions/naming/tags';
import { MoveSheet } from '~/sessions/sheets/MoveSheet';
import { ThreadSpeechSheet } from '~/sessions/sheets/ThreadSpeechSheet';
import type { ListActions } from './ListActions';

/** What the sheets of the selected rows change. */
function bulkCommands(actions: ListActions, targets: RowTarget[]) {
  const run = (action: ThreadAction, runOne: RunAction, on = targets) => actions.runOnMany(action, on, runOne);
  return {
    ...sheetCommands(run),
    move(project: string) {
      const elsewhere = targets.filter(({ row }) => row.project !== project);
      return run('move', ({ session }) => sessionActions.move(session, project), elsewhere);
    },
    tags: (add: string[], remove: string[]) =>
      run('tags', async (row) => {
        const changed = bulkTagsFor(row, add, remove);
        if (!changed) return { ok: true, message: '' };
        return naming(add.map((tag) => `#${tag}`).join(' '), sessionActions.tags(row.session, changed));
      }),
  };
}

const readers = liveReaders({ threadHasFlag }, featuresVersion);

interface BulkSheetProps {
  name: BulkSheetAction | 'menu';
  targets: RowTarget[];
  actions: ListActions;
}

/** The menu of the ticked rows, or the sheet that one of its actions opens. */
export function BulkSheet({ name, targets, actions }: BulkSheetProps): ReactElement {
  const t = useTranslate();
  const flags = useStore(readers);
  const caps = useNetworkCaps();
  const rows = targets.map(({ row }) => row);
  const sessions = rows.map(({ session }) => session);
  const server = shared(sessions.map(serverOf));
  const factsOf = (target: RowTarget) => menuFacts(target, flags.threadHasFlag(target.row.session, 'mute'));
  const facts = targets.map(factsOf);
  const commands = bulkCommands(actions, targets);
  const toggles = useSharedToggles(targets.flatMap(({ rooms }) => rooms));

  function pick(action: ThreadAction) {
    const fitting = targets.filter((target) => bulkThreadActions(factsOf(target)).includes(action));
    if (!fitting.length) actions.closeSheet();
    else if (opensBulkSheet(action)) actions.sheet.set({ kind: 'bulk', name: action, targets: fitting });
    else void actions.runMany(action, fitting);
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
    case 'menu':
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
