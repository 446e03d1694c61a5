import { type MouseEvent, useRef } from 'react';
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { formatNumber, type TextKey, type Translate, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';
import { useLongPress } from '~/shell/gestures/useLongPress';
import type { ChatMenuItem } from '~/shell/nav/menu/ChatMenuGrid';
import { Button } from '~/shell/ui/Button';
import type { ActionItem } from './menuItemFor';
import { ShareMark, shareMarkFor } from './ShareMark';
import { threadActions } from './threadActions';
import './menu.css';

const groups = ['notify', 'organise', 'chat'] as const;
const headings = {
  notify: 'thread.menuNotify',
  organise: 'thread.menuOrganise',
  chat: 'thread.menuChat',
} as const satisfies Record<(typeof groups)[number], TextKey>;

const order = Object.keys(threadActions);

/** Where an entry stands in the menu. Those that a screen adds belong to the last group. */
function placeOf({ key, after }: ActionItem) {
  const group = own(threadActions, key)?.group ?? 'chat';
  return { group, order: order.includes(key) ? order.indexOf(key) : order.indexOf(after ?? '') + 0.5 };
}

interface ActionKeyProps {
  item: ActionItem;
  shares?: NetworkCaps | null;
  note: (text: string) => void;
  close?: () => void;
}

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
      {count !== undefined && <span className="bulk-count"> ({formatNumber(count)})</span>}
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
  const { group, order } = placeOf(item);
  const node = <ActionKey item={item} shares={shares} note={note} close={close} />;
  return { key: item.key, group: groups.indexOf(group), order, sub: flat ? undefined : t(headings[group]), node };
}
