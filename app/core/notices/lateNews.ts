import { afterVisible } from '~/lib/dom/visibility';
import { createStore } from '~/lib/store';

/** What became of something whose page or sheet has gone. */
export interface LateNews {
  id: number;
  /** The whole line. It names the thing. */
  text: string;
  failed: boolean;
  /** Where a tap leads, with the state of that page. */
  path?: string;
  state?: unknown;
}

const mostShown = 3;
const shownMs = 30_000;

/** The newest first. */
export const lateNews = createStore<LateNews[]>([]);
let lastId = 0;

export const dismissNews = (id: number) => lateNews.set((all) => all.filter((news) => news.id !== id));

/** Tells the user wherever they are now. A failure stays until they have dealt with it. */
export function tellLate(news: Omit<LateNews, 'id' | 'failed'> & { failed?: boolean }): void {
  lastId += 1;
  const id = lastId;
  const isRepeated = ({ text, path }: LateNews) => text === news.text && path === news.path;
  lateNews.set((all) =>
    [{ failed: false, ...news, id }, ...all.filter((other) => !isRepeated(other))].slice(0, mostShown),
  );
  if (!news.failed) afterVisible(shownMs, () => dismissNews(id));
}
