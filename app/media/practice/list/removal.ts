import type { PracticeCatalog, PracticeItem } from '~/core/api/media/practice';
import type { Translate } from '~/i18n/runtime';
import { feedOf } from '~/media/practice/practiceItems';

interface Removal {
  question: string;
  hint: string;
  /** What the server is told to remove; absent where nothing can be removed from here. */
  id?: string;
}

/** What removing a row would do. An episode only goes with its whole feed. */
export function removalOf(t: Translate, { feeds, folder }: PracticeCatalog, item: PracticeItem): Removal {
  const feed = feedOf(feeds, item);
  if (feed) {
    const question = t('media.practiceRemoveFeedTitle', { title: feed.title || item.show || feed.url });
    return { question, hint: t('media.practiceRemoveFeedHint'), id: feed.url };
  }
  const question = t('media.practiceRemoveTitle', { title: item.title });
  if (item.source === 'file') return { question, hint: t('media.practiceFileHint', { folder }) };
  const hint = t(item.source === 'made' ? 'media.practiceRemoveMadeHint' : 'media.practiceRemoveLinkHint');
  return { question, hint, id: item.source === 'podcast' ? undefined : item.id };
}
