/*
 * Lists actions as menu items, each with its label and, where it applies, a mark for how it syncs
 * with the chat's network. The sheet runs nothing itself: a pick only passes the action's name to
 * `onPick`, and closing is left to the caller.
 */
import type { ReactNode } from 'react';
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { ShareMark, shareMarkFor } from './ShareMark';
import { actionLabelKey, type ThreadAction } from './threadActions';

interface InViewSheetProps {
  title: string;
  items: ThreadAction[];
  markHereOnly?: boolean;
  shares?: NetworkCaps | null;
  onPick: (action: ThreadAction) => void;
  onBack?: () => void;
  onClose: () => void;
  /** The screen's own items, placed first. */
  children?: ReactNode;
}

/** The actions that change how a thread shows in the lists. */
export function InViewSheet(props: InViewSheetProps) {
  // What remains in `sheet` is `title`, `onBack` and `onClose`, which go to `ChoiceSheet`
  // unchanged. A new prop that is not named here would go there as well.
  const { items, markHereOnly, shares, onPick, children, ...sheet } = props;
  const t = useTranslate();
  const label = t('thread.inViewLabel');
  return (
    <ChoiceSheet {...sheet} label={label}>
      <ChoiceMenu label={label} testId="in-view">
        {children}
        {items.map((action) => {
          // Undefined when the action has no network capability or the chat has no `shares`; the
          // item then shows its label alone.
          const share = shareMarkFor(action, shares);
          return (
            <MenuItem key={action} data-action={action} onClick={() => onPick(action)}>
              <span className="choice-text">
                <span>{t(actionLabelKey(action, markHereOnly))}</span>
                {share && shares && <ShareMark how={share.how} network={shares.name} />}
              </span>
            </MenuItem>
          );
        })}
      </ChoiceMenu>
    </ChoiceSheet>
  );
}
