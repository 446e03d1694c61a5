import { useMuteEnabled } from '~/core/net/features/featureHooks';
import { threadServer } from '~/core/net/routing/threadServers';
import { networkCapsFor, useNetworkCaps } from '~/core/phone/companion/networkCaps';
import { effectiveProject } from '~/core/sessions/overrides';
import { knownProjects } from '~/core/sessions/projects';
import { speechLevelOf } from '~/core/sessions/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { menuFacts, type RowTarget, shared, useSharedToggles } from '~/sessions/actions/rowTarget';
import { MuteSheet } from '~/sessions/holds/MuteSheet';
import { QuietSheet } from '~/sessions/holds/QuietSheet';
import { RemindSheet } from '~/sessions/holds/RemindSheet';
import { BulkMenuSheet } from '~/sessions/menu/BulkMenuSheet';
import { bulkActionCounts, bulkThreadActions, type ThreadAction } from '~/sessions/menu/threadActions';
import { BulkTagsSheet } from '~/sessions/naming/BulkTagsSheet';
import { MoveSheet } from '~/sessions/sheets/MoveSheet';
import { ThreadSpeechSheet } from '~/sessions/sheets/ThreadSpeechSheet';
import { bulkCommands } from './bulkCommands';
import { type BulkSheetName, bulkSheetNames, type ListActions } from './ListActions';

interface BulkSheetProps {
  name: BulkSheetName | 'menu';
  targets: RowTarget[];
  actions: ListActions;
}

/** The menu of the ticked rows, or the sheet that one of its actions opens. */
export function BulkSheet({ name, targets, actions }: BulkSheetProps) {
  const t = useTranslate();
  const canMute = useMuteEnabled();
  const caps = useNetworkCaps();
  const rows = targets.map(({ row }) => row);
  const sessions = rows.map(({ session }) => session);
  const server = shared(sessions.map(threadServer));
  const facts = targets.map((target) => menuFacts(target, canMute));
  const commands = bulkCommands(actions, targets);
  const toggles = useSharedToggles(targets.flatMap(({ rooms }) => rooms));

  function pick(action: ThreadAction) {
    const fitting = targets.filter((target) => bulkThreadActions(menuFacts(target, canMute)).includes(action));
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
          current={shared(rows.map(({ session, project }) => effectiveProject(session, project))) ?? null}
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
