import * as v from 'valibot';
import { threadInPath } from '~/core/net/links/threadLinks';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { serverOf } from '~/core/net/routing/threadServers';
import { currentServerBase } from '~/core/servers/serverBase';
import { flag, maybe, validItems } from '~/lib/data/fields';
import { without } from '~/lib/data/lists';
import { storedStore } from '~/lib/store';

const lateLine = v.object({
  id: v.number(),
  /** The whole line. It names the thing. */
  text: v.string(),
  failed: flag,
  /** Where a tap leads, with the state of that page. */
  path: maybe(v.string()),
  state: v.optional(v.unknown()),
  /** The thing itself is at `path`, so nobody needs the line there. */
  ready: maybe(v.boolean()),
  /** What was tried. Trying it again ends the line. */
  about: maybe(v.string()),
  /** The key of the server that it is about. */
  server: v.string(),
});

/** What became of something whose page or sheet has gone. */
export type LateNews = v.InferOutput<typeof lateLine>;

export type News = Omit<LateNews, 'id' | 'server' | 'failed'> & { failed?: boolean };

/** All tabs tell the same, the newest first. */
export const lateNews = storedStore('mivora.chat.lateNews', validItems(lateLine), []);

export const dropNews = (isOver: (news: LateNews) => boolean) => lateNews.set((all) => without(all, isOver));

export const dismissNews = (id: number) => dropNews((news) => news.id === id);

/** Call it when something begins that may have failed before. */
export const dropNewsAbout = (about: string) => dropNews((news) => news.about === about);

/** The thread that a line leads to, if any. */
export const sessionIn = ({ path = '' }: Pick<News, 'path'>) => threadInPath(path.split('?')[0] ?? '')?.session;

const isSameNews = (one: News, other: News) =>
  one.path === other.path && one.about === other.about && (one.about !== undefined || one.text === other.text);

/** Tells the user wherever they are now. A failure stays until they have dealt with it. */
export function tellLate(news: News): void {
  const session = sessionIn(news);
  const server = serverKeyAt(session ? serverOf(session) : currentServerBase());
  const line = { failed: false, ...news, id: Date.now() + Math.random(), server };
  lateNews.set((all) => [line, ...all.filter((shown) => !isSameNews(shown, news))]);
}

/** Whether the page at this path shows by itself what a line tells. */
export const isShownAt = (pathname: string, { path, ready }: LateNews) => ready === true && path === pathname;

/** Call it when the user looks at a page. */
export const dropNewsShownAt = (pathname: string) => dropNews((news) => isShownAt(pathname, news));
