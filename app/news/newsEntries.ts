import type { NewsEntry } from '~/core/api/server/news';
import { newsIds } from './startNews';

const files = import.meta.glob<NewsEntry>('./entries/*.json', { eager: true, import: 'default' });

/** The release notes of this build, newest first. */
export const newsEntries: readonly NewsEntry[] = newsIds.flatMap((id) => files[`./entries/${id}.json`] ?? []);
