/*
 * Renders what opens over a list for several rows at once: the menu, the sheet of one action, or
 * the question before working agents are stopped. A pick in the menu is first narrowed to the rows
 * that it fits. Then it puts another sheet into actions.sheet, asks through the 'stop' kind, or
 * runs at once. Picks made in a sheet go through bulkCommands to actions.runOnMany, which ends the
 * selection, closes the sheet and reports once for all rows.
 */
import type { ReactElement } from 'react';
import { featuresVersion, threadHasFlag } from '~/core/net/features/features';
import { serverOf } from '~/core/net/routing/threadServers';
import { networkCapsFor, useNetworkCaps } from '~/core/phone/companion/networkCaps';
import { sessionActions } from '~/core/sessions/changes/actions';
import { knownProjects } from '~/core/sessions/projectLists';
import { useSessionStates } from '~/core/sessions/reads/states';
import { speechLevelOf } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { liveReaders, useStore } from '~/lib/store';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { MuteSheet } from '~/sessions/holds/MuteSheet';
import { QuietSheet } from '~/sessions/holds/QuietSheet';
import { RemindSheet } from '~/sessions/holds/RemindSheet';
import { type RowTarget, rowFacts, shared, useSharedToggles } from '~/sessions/menu/rowTarget';
import { BulkMenuSheet } from '~/sessions/menu/ThreadMenuSheet';
import {
  actionName,
  type BulkSheetAction,
  bulkActionCounts,
  bulkThreadActions,
  opensBulkSheet,
  type RunAction,
  type ThreadAction,
  threadActions,
} from '~/sessions/menu/threadActions';
import { sheetCommands } from '~/sessions/menu/threadCommands';
import { BulkTagsSheet } from '~/sessions/naming/BulkTagsSheet';
import { MoveSheet } from '~/sessions/sheets/MoveSheet';
import { ThreadSpeechSheet } from '~/sessions/sheets/ThreadSpeechSheet';
import { Key } from '~/shell/ui/Key';
import type { ListActions } from './ListActions';

/** What the sheets of the selected rows change. */
function bulkCommands(actions: ListActions, targets: RowTarget[]) {
  // When undo is left out it arrives as undefined, so runOnMany falls back to the undo that
  // threadActions has for the action.
  const run = (action: ThreadAction, runOne: RunAction, undo?: RunAction) =>
    actions.runOnMany(action, targets, runOne, undo);
  return {
    ...sheetCommands(run),
    // Stands after the spread, so this move is the one used whatever sheetCommands returns.
    move(project: string) {
      // Rows already in the chosen project are left out before the run: of 5 rows with 2 already
      // there, runOnMany gets 3.
      const elsewhere = targets.filter(({ row }) => row.project !== project);
      return actions.runOnMany('move', elsewhere, ({ session }) => sessionActions.move(session, project));
    },
  };
}

/**
 * Built once for the module, so useStore gets the same object on every render.
 */
const readers = liveReaders({ threadHasFlag }, featuresVersion);

interface StopSheetProps {
  action: ThreadAction;
  /**
   * Already narrowed by pick to the rows that the action fits.
   */
  targets: RowTarget[];
  /** How many of them have an agent at work. */
  working: number;
  actions: ListActions;
}

/** Asks before an action stops agents in the middle of their work. */
export function StopSheet({ action, targets, working, actions }: StopSheetProps) {
  const t = useTranslate();
  const label = actionName(action);
  // No runOne is passed, so the action's own function runs. runOnMany closes this sheet before it
  // starts, so the press needs no closeSheet.
  const key = (
    <Key look="danger" onClick={() => void actions.runOnMany(action, targets)}>
      {label}
    </Key>
  );
  const title = t('threads.bulkTitle', { count: targets.length });
  return (
    <ChoiceSheet label={label} title={title} keys={key} onClose={actions.closeSheet}>
      <p>
        {t('common.labelled', {
          label: t('threads.stateFilterWorking'),
          value: t('threads.bgAgents', { count: working }),
        })}
      </p>
    </ChoiceSheet>
  );
}

/** None of these is about several threads. */
const notForSeveral = {
  canRename: false,
  heardAction: undefined,
  bubble: false,
  inList: false,
  onAgentPage: false,
};

interface BulkSheetProps {
  name: BulkSheetAction | 'menu';
  /**
   * All ticked rows for the menu, but only the fitting ones for a sheet that was opened from it.
   */
  targets: RowTarget[];
  actions: ListActions;
}

/** The menu of the ticked rows, or the sheet that one of its actions opens. */
export function BulkSheet({ name, targets, actions }: BulkSheetProps): ReactElement {
  const t = useTranslate();
  const flags = useStore(readers);
  const states = useSessionStates(false);
  const caps = useNetworkCaps();
  const rows = targets.map(({ row }) => row);
  const sessions = rows.map(({ session }) => session);
  const server = shared(sessions.map(serverOf));
  // Later spreads win, so notForSeveral switches off what rowFacts may allow for a single row. The
  // mute flag is read with a plain function because a hook such as useFeature can't be called once
  // per row: the number of rows varies between renders.
  const factsOf = (target: RowTarget) => ({
    ...rowFacts(target),
    ...notForSeveral,
    canMute: flags.threadHasFlag(target.row.session, 'mute'),
  });
  const facts = targets.map(factsOf);
  const commands = bulkCommands(actions, targets);
  const toggles = useSharedToggles(targets.flatMap(({ rooms }) => rooms));

  function pick(action: ThreadAction) {
    // The menu is shared by rows that differ, so an action may fit only some of them. If 3 of 5
    // rows fit, only those 3 go on to the sheet, the question or the run.
    const fitting = targets.filter((target) => bulkThreadActions(factsOf(target)).includes(action));
    // A row counts only if it is live and its state is 'working'. With 1 such row among 3, an
    // action that stops agents asks first and names 1; with none it runs without asking.
    const working = fitting.filter(({ row }) => row.live && states[row.session] === 'working').length;
    // With nothing to act on the menu just closes, and no toast is shown, since runOnMany isn't
    // reached.
    if (!fitting.length) actions.closeSheet();
    else if (opensBulkSheet(action)) actions.sheet.set({ kind: 'bulk', name: action, targets: fitting });
    else if (threadActions[action].stopsAgents && working) {
      // The store holds one sheet, so this replaces the menu. The fitting rows go along because
      // StopSheet runs the action on exactly what it is given.
      actions.sheet.set({ kind: 'stop', action, targets: fitting, working });
    } else void actions.runOnMany(action, fitting);
  }

  // Counts the rows given to this sheet, which can be fewer than were ticked.
  const common = { title: t('threads.bulkTitle', { count: rows.length }), onClose: actions.closeSheet };
  switch (name) {
    // Several rows may have different settings, so this sheet and the next two get null as the
    // current one.
    case 'quiet':
      return <QuietSheet {...common} current={null} rule={null} server={server} onPick={commands.quiet} />;
    case 'mute':
      return <MuteSheet {...common} current={null} onPick={commands.mute} />;
    case 'remind':
      return <RemindSheet {...common} current={null} onPick={commands.remind} />;
    // Tags are edited on chats, so the rows are flattened to all chats that they stand for.
    case 'tags':
      return <BulkTagsSheet {...common} rows={targets.flatMap(({ rooms }) => rooms)} onSave={commands.tags} />;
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
    // An empty project becomes undefined before the comparison, and an undefined result becomes
    // null for the sheet.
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
            // Turning off needs no further choice, so it runs straight from the menu, with false
            // in place of what a sheet would pick.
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
