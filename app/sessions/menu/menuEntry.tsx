import { type MouseEvent, useRef } from 'react';
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { formatNumber, type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useLongPress } from '~/shell/gestures/useLongPress';
import type { ChatMenuItem } from '~/shell/nav/menu/ChatMenuGrid';
import { Button } from '~/shell/ui/Button';
import type { ActionItem } from './menuItemFor';
import { ShareMark, shareMarkFor } from './ShareMark';
import './menu.css';

/** The groups of a thread's menu, each with its entries in order. The thread page adds its own. */
const groups: { heading: TextKey; keys: string[] }[] = [
  { heading: 'thread.menuNotify', keys: ['quiet', 'mute', 'speech', 'mark-heard', 'mark-unheard'] },
  {
    heading: 'thread.menuOrganise',
    keys: [
      'top',
      'untop',
      'mark-unread',
      'mark-read',
      'archive',
      'unarchive',
      'exit-archive',
      'exit',
      'tags',
      'seal',
      'unseal',
      'remind',
      'rename',
      'move',
      'cancel-move',
    ],
  },
  {
    heading: 'thread.menuChat',
    keys: [
      'find',
      'group-info',
      'open-teams',
      'link',
      'share',
      'insert',
      'related',
      'bubble',
      'hand-to',
      'handoff',
      'continue-in',
      'continue-here',
      'issue',
      'select',
      'inview',
    ],
  },
];

const chatGroup = 2;
const lastOrder = 999;

const actionGroupHeadings: readonly TextKey[] = groups.map(({ heading }) => heading);

/** An entry's group and its position in it. */
function actionGroupOrder(key: string): [group: number, order: number] {
  const group = groups.findIndex(({ keys }) => keys.includes(key));
  return group < 0 ? [chatGroup, lastOrder] : [group, groups[group]?.keys.indexOf(key) ?? lastOrder];
}

interface ActionKeyProps {
  item: ActionItem;
  shares?: NetworkCaps | null;
  note: (text: string) => void;
  close?: () => void;
}

export const BulkCount = ({ count }: { count: number }) => <span className="bulk-count"> ({formatNumber(count)})</span>;

/** A key of a thread's menu. Where it has a share mark, a long press or a tap on the mark explains that. */
function ActionKey({ item, shares, note, close }: ActionKeyProps) {
  const t = useTranslate();
  const mark = useRef<HTMLSpanElement>(null);
  const { key, label, on, testId, className, count, onPick } = item;
  const share = shareMarkFor(key, shares);
  const explain = share && (() => note(t(share.label, { network: shares?.name })));
  const longPress = useLongPress(explain);

  const onClick = ({ target }: MouseEvent) => {
    if (explain && target instanceof Node && mark.current?.contains(target)) return explain();
    close?.();
    onPick();
  };
  const onContextMenu = (event: MouseEvent) => {
    if (!explain) return;
    event.preventDefault();
    explain();
  };
  return (
    <Button
      role="menuitem"
      className={classNames('pill action-key', on && 'on', className)}
      data-testid={testId}
      data-action={key}
      data-on={on ? '' : undefined}
      title={on ? t('thread.menuTapOff') : undefined}
      {...longPress}
      onClick={onClick}
      onContextMenu={onContextMenu}
    >
      {label}
      {count !== undefined && <BulkCount count={count} />}
      {share && shares && <ShareMark ref={mark} how={share.how} network={shares.name} markOnly />}
    </Button>
  );
}

interface EntryOptions {
  t: Translate;
  /** Shows what a share mark means. */
  note: (text: string) => void;
  shares?: NetworkCaps | null;
  /** Closes the menu; called before the item's pick. */
  close?: () => void;
  /** Leaves the group's heading out. */
  flat?: boolean;
}

/** Gives a menu item its key and its place in the grid. */
export function menuEntry(item: ActionItem, { t, note, shares, close, flat }: EntryOptions): ChatMenuItem {
  const [group, order] = actionGroupOrder(item.key);
  const heading = flat ? undefined : actionGroupHeadings[group];
  const node = <ActionKey item={item} shares={shares} note={note} close={close} />;
  return { key: item.key, group, order, sub: heading && t(heading), node };
}
