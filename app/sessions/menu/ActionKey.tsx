/*
 * Draws one action of a menu as a key and sorts out what a press on it means. `shareMarkFor`
 * decides whether there is something to explain, and the click, long press and context menu all
 * depend on that one result. An ordinary click closes the menu and runs the item's `onPick`, while
 * an explanation goes to `note` and leaves the menu open.
 */
import { type MouseEvent, useRef } from 'react';
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button } from '~/shell/ui/Button';
import type { ActionItem } from './menuItemFor';
import { ShareMark } from './ShareMark';
import { shareMarkFor } from './shares';
import './menu.css';

interface ActionKeyProps {
  item: ActionItem;
  shares?: NetworkCaps | null;
  note: (text: string) => void;
  close?: () => void;
}

export const BulkCount = ({ count }: { count: number }) => <span className="bulk-count"> ({formatNumber(count)})</span>;

/** A key of a thread's menu. Where it has a share mark, a long press or a tap on the mark explains that. */
export function ActionKey({ item, shares, note, close }: ActionKeyProps) {
  const t = useTranslate();
  const mark = useRef<HTMLSpanElement>(null);
  const { key, label, on, testId, className, count, onPick } = item;
  const share = shareMarkFor(key, shares);
  // Undefined for an action without a share mark, which turns off every path to the explanation
  // below.
  const explain = share && (() => note(t(share.label, { network: shares?.name })));
  const longPress = useLongPress(explain);

  const onClick = ({ target }: MouseEvent) => {
    // The mark lies inside the button, so its clicks arrive here too. Returning early keeps a tap
    // on it from running the action. `contains` also covers the icon within the mark, and the
    // `Node` check is needed because an event target need not be a node.
    if (explain && target instanceof Node && mark.current?.contains(target)) return explain();
    close?.();
    onPick();
  };
  const onContextMenu = (event: MouseEvent) => {
    if (!explain) return;
    // Keeps the browser's own menu from covering the explanation. Keys without a mark leave that
    // menu as it is.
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
