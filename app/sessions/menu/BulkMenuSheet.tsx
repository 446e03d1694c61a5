import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { useTranslate } from '~/i18n/runtime';
import { ActionGridSheet } from './ActionGridSheet';
import { type ActionToggles, menuItemFor } from './menuItemFor';
import type { ThreadAction } from './threadActions';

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
