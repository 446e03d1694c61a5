import { useContinueAgents } from '~/conversation/rooms/continueAgents';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { isTeamsId, openTeamsWeb } from '~/core/native/sites/teamsWeb';
import { errorText } from '~/core/net/apiError';
import { useFeature, useThreadServer } from '~/core/net/features/featureHooks';
import { isPhoneSession } from '~/core/sessions/ids';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { menuEntry } from '~/sessions/menu/menuEntry';
import { type ActionItem, menuItemFor } from '~/sessions/menu/menuItemFor';
import type { ThreadAction } from '~/sessions/menu/threadActions';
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
  const canDelegate = useFeature('room_delegate', useThreadServer(session));
  const canContinue = useContinueAgents().length > 0 && hasAgent;
  const inRoom = isRoom(row);
  const isPhoneRoom = isPhoneSession(session);
  const item = (key: string, label: TextKey, onPick: () => void) => ({ key, testId: key, label: t(label), onPick });

  const openTeams = () =>
    openTeamsWeb(t('composer.browserDone')).catch((error) => showNote({ text: errorText(error), failed: true }));
  const teams = inRoom && isTeamsId(row?.network?.id) ? [item('open-teams', 'bridges.openTeams', openTeams)] : [];
  if (sealed) return teams;

  const continueIn = () => openSheet({ name: 'continueIn' });
  const items = [
    { key: 'find', className: 'find-item', label: t('thread.find'), onPick: () => setFinding(true) },
    inRoom && !isPhoneRoom && item('group-info', 'thread.group.action', () => openSheet({ name: 'groupInfo' })),
    inRoom &&
      !isPhoneRoom &&
      canDelegate &&
      item('hand-to', 'thread.delegate.action', () => openSheet({ name: 'delegate' })),
    !inRoom && item('related', 'thread.related.action', () => openSheet({ name: 'related' })),
    canContinue &&
      (row?.frozen?.host
        ? item('continue-here', 'thread.frozen.continueHereAction', continueIn)
        : item('continue-in', 'thread.continueIn.action', continueIn)),
  ];
  return [...teams, ...items.filter((one) => one !== false)];
}

/**
 * Returns the function that builds the thread's menu entries. A `flat` menu, as in a bubble, has no headings and keeps
 * the visibility actions in their own sheet.
 */
export function useThreadMenu(onRename?: () => void) {
  const t = useTranslate();
  const { row } = useThreadPage();
  const { target, host } = usePageActionHost();
  const toggles = useActionToggles(target, host);
  const shares = useThreadShares(target);
  const listActions = useMenuActions();
  const pageItems = usePageMenuItems();
  const runThreadAction = useRunThreadAction();

  const pick = (action: ThreadAction) => {
    if (action === 'rename') onRename?.();
    runThreadAction(action);
  };
  const itemFor = (action: ThreadAction): ActionItem => {
    const item = menuItemFor(action, t, pick, toggles);
    return action === 'bubble' && isBubble() ? { ...item, label: t('thread.actionOpenInApp') } : item;
  };

  function actionItems(flat: boolean): ActionItem[] {
    const { menu, inView } = listActions();
    if (flat) return menu.map(itemFor);
    const items = [...menu.filter((action) => action !== 'inview'), ...inView].map(itemFor);
    // A room's sheet also holds its read receipts, so it stays reachable.
    const more = { ...itemFor('inview'), label: t('thread.inViewMore'), testId: 'in-view-more' };
    return isRoom(row) && inView.length > 0 ? [...items, more] : items;
  }

  return (close: () => void, note: (text: string) => void, flat = false): ChatMenuItem[] =>
    [...pageItems, ...actionItems(flat)]
      .map((item) => menuEntry(item, { t, note, shares, close, flat }))
      .sort((one, other) => one.group - other.group || (one.order ?? 0) - (other.order ?? 0));
}
