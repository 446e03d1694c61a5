import * as v from 'valibot';
import { get, post, rawAnswer, slow, whereShown } from '~/core/net/call';
import { cachedByKey } from '~/lib/async/cached';
import { flag, list, maybe, texts } from '~/lib/data/fields';

const path = '/media/links';

/** The tabs that accept links from the user. */
export const fetchMediaLinkTabs = (signal?: AbortSignal) => get(path, v.object({ to: list(v.string()) }), signal);

const added = v.object({
  ...texts('title'),
  /** The server is getting the file. */
  fetching: flag,
  /** The tab on which it shows. */
  show: maybe(v.object({ tab: v.string() })),
});

export const addMediaLink = (link: { url: string; to: string; title?: string }) =>
  post(path, link, added, { ...slow, ...whereShown });

export const removeMediaLink = (link: { id: string; keep_link?: boolean }) =>
  post(path, { action: 'remove', ...link }, rawAnswer, whereShown);

/** A server that says neither has begun, as it was asked. */
const download = v.pipe(
  v.object({ fetching: maybe(v.boolean()), downloaded: flag }),
  v.transform(({ fetching, downloaded }) => ({ fetching: fetching ?? !downloaded, downloaded })),
);

export const downloadMediaLink = (id: string) =>
  post(path, { action: 'download', id }, download, { ...slow, ...whereShown });

const preview = v.object({
  ...texts('title', 'url'),
  /** Whether it may play inside the page, if known. */ embeddable: maybe(v.boolean()),
});

const previewsOf = cachedByKey(async (server) =>
  cachedByKey((url) => post('/link/preview', { url }, preview, { ...slow, server })),
);

/** A link's preview, from the server of the thread that has it. All cards for the same link share one request. */
export const fetchLinkPreview = async (url: string, server: string) => (await previewsOf.get(server)).get(url);
