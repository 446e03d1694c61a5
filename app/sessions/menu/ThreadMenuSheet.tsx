import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { ChatMenuGrid } from '~/shell/nav/menu/ChatMenuGrid';
import { menuEntry } from './menuEntry';
import { type ActionItem, menuItemFor } from './menuItemFor';
import { type ActionToggles, type ThreadAction, type ThreadFacts, threadActionList } from './threadActions';

interface ActionGridSheetProps {
  title: string;
  items: ActionItem[];
  shares?: NetworkCaps | null;
  onClose: () => void;
}

/** A sheet with the grid of actions, for one thread or for several. It closes before a pick. */
function ActionGridSheet({ title, items, shares, onClose }: ActionGridSheetProps) {
  const t = useTranslate();
  const label = t('thread.actions');
  return (
    <ChoiceSheet label={label} heading={title} onClose={onClose}>
      <div className="action-grid" role="menu" aria-label={label} data-testid="chat-menu-sheet">
        <ChatMenuGrid build={(note) => items.map((item) => menuEntry(item, { t, note, shares, close: onClose }))} />
      </div>
    </ChoiceSheet>
  );
}

interface ThreadMenuSheetProps {
  title: string;
  facts: ThreadFacts;
  toggles?: ActionToggles;
  shares?: NetworkCaps | null;
  onPick: (action: ThreadAction) => void;
  onClose: () => void;
}

/** The menu of one thread in a list. */
export function ThreadMenuSheet({ facts, toggles, onPick, ...sheet }: ThreadMenuSheetProps) {
  const t = useTranslate();
  const items = threadActionList(facts).map((action) => menuItemFor(action, t, onPick, toggles));
  return <ActionGridSheet {...sheet} items={items} />;
}

interface BulkMenuSheetProps {
  /** How many threads are selected. */
  count: number;
  /** The result of `bulkActionCounts`. */
  items: { action: ThreadAction; count: number }[];
  toggles?: ActionToggles;
  shares?: NetworkCaps | null;
  onPick: (action: ThreadAction) => void;
  onClose: () => void;
}

/** The menu of several selected threads. An action that fits only some of them says how many. */
export function BulkMenuSheet({ count: total, items, toggles, onPick, ...sheet }: BulkMenuSheetProps) {
  const t = useTranslate();
  const keys = items.map(({ action, count }) =>
    menuItemFor(action, t, onPick, { ...toggles, count: count < total ? count : undefined }),
  );
  return <ActionGridSheet {...sheet} title={t('threads.bulkTitle', { count: total })} items={keys} />;
}
