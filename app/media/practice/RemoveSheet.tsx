/*
 * Asks whether to remove a practice and shows its style with a way to change it. `removalOf`
 * supplies the question, the hint and the id to remove, so the sheet only decides which keys to
 * offer. It sends nothing itself: removing, changing the style and closing are all handed to the
 * parent.
 */
import type { PracticeCatalog, PracticeItem } from '~/core/api/media/practice';
import { useTranslate } from '~/i18n/runtime';
import type { Id } from '~/lib/data/fields';
import { dotted } from '~/lib/text';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { isFeedPlaceholder, removalOf, stylePathOf, stylePathText } from './practiceItems';

interface RemoveSheetProps {
  catalog: PracticeCatalog;
  item: PracticeItem;
  /** Another tap waits for its answer. */
  busy: boolean;
  /**
   * Gets the id that `removalOf` named, not one read from `item`.
   */
  onRemove: (id: Id) => void;
  /**
   * The parent puts the style chooser in this sheet's place, so `onClose` isn't called as well.
   */
  onChangeStyle: () => void;
  onClose: () => void;
}

/** What a hold on a row opens: its style, and the question whether to remove it. */
export function RemoveSheet({ catalog, item, busy, onRemove, onChangeStyle, onClose }: RemoveSheetProps) {
  const t = useTranslate();
  // An undefined `id` means that there is nothing to remove here. The remove key is then left out,
  // while question and hint still show.
  const { question, hint, id } = removalOf(t, catalog, item);
  const style = stylePathText(stylePathOf(item)) || t('media.notKnown');
  // The style line needs a tree to choose from, and is left out for a placeholder, which stands
  // for a feed and not for a practice.
  return (
    <Sheet label={t('media.practiceRemoveLabel')} className="practice-remove" title={question} onClose={onClose}>
      <p className="status">{hint}</p>
      {catalog.styles.length > 0 && !isFeedPlaceholder(catalog.feeds, item) && (
        <div className="practice-style-line">
          <p>{dotted(t('media.practiceStyleIs', { style }), item.style_custom && t('media.practiceStyleByHand'))}</p>
          <Key onClick={() => onChangeStyle()}>{t('media.practiceStyleChange')}</Key>
        </div>
      )}
      <KeyRow>
        <Key onClick={() => onClose()}>{t(item.source === 'file' ? 'common.close' : 'common.cancel')}</Key>
        {id !== undefined && (
          <Key look="danger" waits={busy} onClick={() => onRemove(id)}>
            {t('media.practiceRemove')}
          </Key>
        )}
      </KeyRow>
    </Sheet>
  );
}
