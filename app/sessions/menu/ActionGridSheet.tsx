/*
 * Lays out ready-made action items as a grid inside a sheet. `ChatMenuGrid` supplies the `note`
 * function, and `menuEntry` turns each item into an entry with that, the share data and `onClose`.
 * The items carry their own pick handlers, so the sheet needs no knowledge of the actions or of
 * how many threads they cover.
 */
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceSheet } from '~/sessions/ChoiceSheet';
import { ChatMenuGrid } from '~/shell/nav/menu/ChatMenuGrid';
import { menuEntry } from './menuEntry';
import type { ActionItem } from './menuItemFor';

interface ActionGridSheetProps {
  title: string;
  items: ActionItem[];
  shares?: NetworkCaps | null;
  onClose: () => void;
}

/** A sheet with the grid of actions, for one thread or for several. It closes before a pick. */
export function ActionGridSheet({ title, items, shares, onClose }: ActionGridSheetProps) {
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
