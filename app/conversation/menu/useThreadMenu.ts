/*
 * Assembles the thread's menu from two sources: entries that belong to the page alone, and the
 * thread actions that currently apply. Both are brought to one item shape, passed through
 * `menuEntry`, and sorted by group and order. The hooks run at render, but the list of actions is
 * read only when the returned function is called, so it must be called as the menu opens. Picking
 * an action leads back to `useRunThreadAction`.
 */
import { useThreadPage } from '~/conversation/context/pageContext';
import { useContinueAgents } from '~/conversation/rooms/continueAgents';
import { errorText } from '~/core/model/apiError';
import { isPhoneSession } from '~/core/model/ids';
import { isTeamsId, openTeamsWeb } from '~/core/native/sites/teamsWeb';
import { useFeature } from '~/core/net/features/featureHooks';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { menuEntry } from '~/sessions/menu/menuEntry';
import { type ActionItem, menuItemFor } from '~/sessions/menu/menuItemFor';
import { inViewActions, type ThreadAction } from '~/sessions/menu/threadActions';
import { useActionToggles, useThreadShares } from '~/sessions/menu/threadCommands';
import { isBubble } from '~/shell/bubble/bubble';
import type { ChatMenuItem } from '~/shell/nav/menu/ChatMenuGrid';
import { useMenuActions } from './useMenuActions';
import { usePageActionHost } from './usePageActionHost';
import { useRunThreadAction } from './useRunThreadAction';

/** The menu entries that only a thread's own page has. */
function usePageMenuItems(): ActionItem[] {
  const t = useTranslate();
  const { session, row, hasAgent, sealed, openSheet, setFinding, showNote } = useThreadPage();
  const canDelegate = useFeature('room_delegate');
  const canContinue = useContinueAgents().length > 0 && hasAgent;
  const inRoom = isRoom(row);
  const isPhoneRoom = isPhoneSession(session);
  // `after` names a thread action and travels with the item to `menuEntry`. Entries that leave it
  // out pass undefined.
  const item = (key: string, label: TextKey, onPick: () => void, after?: ThreadAction) => ({
    key,
    after,
    testId: key,
    label: t(label),
    onPick,
  });

  const openTeams = () =>
    openTeamsWeb(t('composer.browserDone')).catch((error) => showNote({ text: errorText(error), failed: true }));
  const teams = inRoom && isTeamsId(row?.network?.id) ? [item('open-teams', 'bridges.openTeams', openTeams)] : [];
  // Everything below is withheld from a sealed thread; only the way to Teams remains, and only for
  // a room with a Teams network.
  if (sealed) return teams;

  const continueIn = () => openSheet({ name: 'continueIn' });
  // A phone session gets neither the group sheet nor delegation, even when it is a room. Failed
  // conditions leave `false`, which is filtered out on return.
  const items = [
    { key: 'find', className: 'find-item', label: t('thread.find'), onPick: () => setFinding(true) },
    inRoom && !isPhoneRoom && item('group-info', 'thread.group.action', () => openSheet({ name: 'groupInfo' })),
    inRoom &&
      !isPhoneRoom &&
      canDelegate &&
      item('hand-to', 'thread.delegate.action', () => openSheet({ name: 'delegate' }), 'bubble'),
    !inRoom && item('related', 'thread.related.action', () => openSheet({ name: 'related' }), 'share'),
    canContinue &&
      (row?.frozen?.host
        ? item('continue-here', 'thread.frozen.continueHereAction', continueIn, 'handoff')
        : item('continue-in', 'thread.continueIn.action', continueIn, 'handoff')),
  ];
  // The sort in `useThreadMenu` is stable, so this sequence still decides between entries of equal
  // group and order.
  return [...items.filter((one) => one !== false), ...teams];
}

/**
 * Returns the function that builds the thread's menu entries. A `flat` menu, as in a bubble, has no headings and keeps
 * the visibility actions in their own sheet.
 */
export function useThreadMenu(onRename?: () => void) {
  const t = useTranslate();
  const { row, openSheet } = useThreadPage();
  const { target, host } = usePageActionHost();
  const toggles = useActionToggles(target, host);
  const shares = useThreadShares(target);
  const listActions = useMenuActions();
  const pageItems = usePageMenuItems();
  const runThreadAction = useRunThreadAction();

  // Renaming first tells the caller through `onRename`, if it gave one, and then takes the same
  // path as other actions.
  const pick = (action: ThreadAction) => {
    if (action === 'rename') onRename?.();
    runThreadAction(action);
  };
  // Within a bubble the `bubble` action opens the full app, so its label is replaced to match what
  // `toggleBubble` does there.
  const itemFor = (action: ThreadAction): ActionItem => {
    const item = menuItemFor(action, t, pick, toggles);
    return action === 'bubble' && isBubble() ? { ...item, label: t('thread.actionOpenInApp') } : item;
  };

  function actionItems(flat: boolean): ActionItem[] {
    // Called on each build, not at render, so that the unheard messages are counted as they are
    // now.
    const actions = listActions();
    const inView = inViewActions(actions);
    // With actions a, b and c, of which b is a visibility action, a flat menu offers a and c and
    // adds the key to the sheet. The full menu offers all three, and adds that key only in a room.
    // Without a visibility action the key is absent in both.
    const offered = flat ? actions.filter((action) => !inView.includes(action)) : actions;
    // A room's sheet also holds its read receipts, so it stays reachable.
    const hasSheet = inView.length > 0 && (flat || isRoom(row));
    const more: ActionItem = {
      key: 'inview',
      after: 'select',
      label: t(flat ? 'thread.actionInView' : 'thread.inViewMore'),
      testId: flat ? undefined : 'in-view-more',
      onPick: () => openSheet({ name: 'inView' }),
    };
    return [...offered.map(itemFor), ...(hasSheet ? [more] : [])];
  }

  // Page entries come first in the joined list, which matters only for ties. A missing order
  // counts as 0: entries with group and order (2, 1), (1, 3) and (1, none) come out as (1, none),
  // (1, 3), (2, 1).
  return (close: () => void, note: (text: string) => void, flat = false): ChatMenuItem[] =>
    [...pageItems, ...actionItems(flat)]
      .map((item) => menuEntry(item, { t, note, shares, close, flat }))
      .sort((one, other) => one.group - other.group || (one.order ?? 0) - (other.order ?? 0));
}
