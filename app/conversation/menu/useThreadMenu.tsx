/*
 * Builds the app menu's keys for the open thread. Facts about the thread are gathered at render
 * and decide which actions apply; the returned builder keeps those that run at once and turns each
 * into a button with its group, order and heading. A press runs the action with the page's
 * session, note and navigation.
 */
import { useNavigate } from 'react-router';
import { useThreadPage } from '~/conversation/thread/page/pageContext';
import { actionGroupHeadings, actionGroupOrder } from '~/core/sessions/menu/menuGroups';
import { actionLabelKey, type ThreadAction, threadActionList } from '~/core/sessions/menu/threadActions';
import { useOverrides } from '~/core/sessions/overrides';
import { isRoom } from '~/core/sessions/rowKinds';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { runsAtOnce, runThreadAction } from '~/sessions/menu/runThreadAction';
import type { BuildChatMenu } from '~/shell/nav/menu/chats/ThisChat';

/** Keys that take something back are pressed in, and say what holds now. */
const inForce: Partial<Record<ThreadAction, TextKey>> = {
  untop: 'thread.menuPinned',
  'mark-read': 'thread.menuMarkedUnread',
};

/** What the app's menu offers to do with the thread on the page. */
export function useThreadMenu(): BuildChatMenu {
  const { session, row, sealed, state, showNote } = useThreadPage();
  const t = useTranslate();
  const navigate = useNavigate();
  const { isArchived } = useOverrides();
  // While the row is unknown, `top` and `unread` stay empty instead of becoming false. The
  // archived state goes through the overrides, with the row's own value as input.
  const facts = {
    live: state !== null && state !== 'ended',
    sealed,
    archived: isArchived(session, row?.archived),
    top: row && Boolean(row.top),
    unread: row && Boolean(row.marked_unread),
    quick: row?.harness === 'quick',
  };
  const actions = threadActionList(facts, { onThreadPage: true, isRoom: isRoom(row) });

  return (close) =>
    actions.filter(runsAtOnce).map((action) => {
      const [group, order] = actionGroupOrder(action);
      const heading = actionGroupHeadings[group];
      // For `untop` this is `thread.menuPinned`: the key looks pressed, names the present state
      // and gets a hint about tapping it off. Other actions have no entry and show their own
      // label.
      const held = inForce[action];
      // The menu closes first and does not wait for the action, whose outcome can be shown through
      // `showNote`.
      const press = () => {
        close();
        void runThreadAction(action, { session, showNote, navigate });
      };
      return {
        key: action,
        group,
        order,
        sub: heading && t(heading),
        node: (
          <button
            type="button"
            role="menuitem"
            className={held ? 'pill on' : 'pill'}
            data-action={action}
            data-on={held ? '' : undefined}
            title={held && t('thread.menuTapOff')}
            onClick={press}
          >
            {t(held ?? actionLabelKey(action, row?.mark_carried === false))}
          </button>
        ),
      };
    });
}
