import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { useTranslate } from '~/i18n/runtime';
import { ActionGridSheet } from './ActionGridSheet';
import { type ActionToggles, menuItemFor } from './menuItemFor';
import { type MenuPlace, type ThreadAction, type ThreadFacts, threadActionList } from './threadActions';

interface ThreadMenuSheetProps {
  title: string;
  facts: ThreadFacts;
  place?: MenuPlace;
  /** Also offers to start a selection. */
  select?: boolean;
  toggles?: ActionToggles;
  shares?: NetworkCaps | null;
  onPick: (action: ThreadAction) => void;
  onClose: () => void;
}

/** The menu of one thread in a list. */
export function ThreadMenuSheet({ facts, place, select, toggles, onPick, ...sheet }: ThreadMenuSheetProps) {
  const t = useTranslate();
  const actions = threadActionList(facts, place).concat(select ? ['select'] : []);
  return <ActionGridSheet {...sheet} items={actions.map((action) => menuItemFor(action, t, onPick, toggles))} />;
}
