import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { useTranslate } from '~/i18n/runtime';
import { menuEntry } from '~/sessions/menu/menuEntry';
import { type ActionItem, menuItemFor } from '~/sessions/menu/menuItemFor';
import type { ThreadAction } from '~/sessions/menu/threadActions';
import { useActionToggles, useThreadShares } from '~/sessions/menu/threadCommands';
import { isBubble } from '~/shell/bubble/bubble';
import type { ChatMenuItem } from '~/shell/nav/menu/ChatMenuGrid';
import { usePageActionHost } from './usePageActionHost';
import { usePageMenuItems } from './usePageMenuItems';
import { useRunThreadAction } from './useRunThreadAction';
import { useThreadActions } from './useThreadActions';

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
  const listActions = useThreadActions();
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
