import * as v from 'valibot';
import { uploadFile } from '~/core/api/files/uploads';
import { ApiError, statusOf } from '~/core/model/apiError';
import { filled, get, post, slow, whereShown, withQuery } from '~/core/net/call';
import { changesOver } from '~/core/net/routing/changesOver';
import { knownMove } from '~/core/net/routing/moved';
import { urlAt } from '~/core/net/routing/route';
import { serviceServer, shownServer } from '~/core/net/routing/serviceServers';
import { translate } from '~/i18n/runtime';
import { flag, type Id, id, list, maybe, maybeNumbers, number, record, text, texts } from '~/lib/data/fields';

/** A style and its sub-styles. */
export interface StyleNode {
  name: string;
  children: StyleNode[];
}

const styleNode: v.GenericSchema<unknown, StyleNode> = v.lazy(() =>
  v.object({ name: v.string(), children: list(styleNode) }),
);

export const practiceItem = v.object({
  id,
  /** `source`: "made" by an agent, "youtube", "file", "podcast", or "embed" for a site with its own player. */
  ...texts('title', 'source', 'teacher', 'show', 'published', 'duration', 'style', 'benefit'),
  ...texts('youtube_id', 'art', 'art_large', 'page', 'embed', 'video', 'kept'),
  ...maybeNumbers('duration_s', 'added', 'last_played', 'plays'),
  style_path: list(v.string()),
  /** The user has set the style. */
  style_custom: flag,
  body: list(v.string()),
  folders: list(v.string()),
});
export type PracticeItem = v.InferOutput<typeof practiceItem>;

const sleepTimer = v.object({
  /** The lengths on offer. */
  minutes: list(v.number()),
  fade_s: number,
  timer: maybe(v.object({ left_s: number, fade_s: number })),
  /** Not from the server: when the record arrived (ms), which `left_s` counts from. A stored copy keeps it. */
  receivedAt: v.optional(v.number(), () => Date.now()),
});
export type SleepTimer = v.InferOutput<typeof sleepTimer>;

const breathing = v.object({
  patterns: list(v.object({ id: v.string(), label: text, seconds: list(v.number()) })),
  minutes: list(v.number()),
  default: maybe(v.object({ pattern: text, minutes: maybe(v.number()) })),
});

export type BreatheOptions = v.InferOutput<typeof breathing>;

export const practiceCatalog = v.object({
  items: list(practiceItem),
  feeds: list(v.object({ url: v.string(), title: text })),
  teachers: record(v.object(texts('photo', 'region', 'country', 'state', 'city'))),
  styles: list(styleNode),
  body_areas: list(v.string()),
  breathe: maybe(breathing),
  sleep: maybe(sleepTimer),
  /** `embed_play` is "page" where sites play in their own page; `title` names what was just added. */
  ...texts('embed_play', 'folder', 'title'),
});

/** The user's catalogue of practices: yoga, meditation and the like. */
export type PracticeCatalog = v.InferOutput<typeof practiceCatalog>;
export type PracticeFeed = PracticeCatalog['feeds'][number];

/** The feed that a row stands for, or that its episode belongs to. */
export function feedOf(feeds: PracticeFeed[], { id, source, show }: PracticeItem): PracticeFeed | undefined {
  if (source !== 'podcast') return undefined;
  const feed = feeds.find(({ url }) => url === id) ?? feeds.find(({ title, url }) => (title || url) === show);
  return feed ?? (feeds.length === 1 ? feeds[0] : undefined);
}

const path = '/practice';

/** The server whose practices were read last. */
export const practiceServer = () => shownServer(path);

const changes = changesOver<PracticeCatalog>();

/** A catalogue that was read or stored, with what was changed here since. */
export const { over: withPracticeChanges, useOver: usePracticeChanges } = changes;

export const fetchPractice = (signal?: AbortSignal) =>
  changes.read(serviceServer(path), () => get(path, practiceCatalog, signal));

/** Plays a practice, from a second. For a track that only its own site can play, returns its URLs. */
export const playPracticeItem = (id: Id, at?: number) =>
  post(path, { action: 'play', id, at }, v.object(texts('page', 'embed')), { ...slow, ...whereShown });

/** Adds what a server makes of a link or a file; it may read a whole feed first. What that is, only its answer tells. */
async function add(added: { url?: string; upload?: string; title?: string }, server = practiceServer()) {
  const answer = await post(path, { action: 'add', ...added }, practiceCatalog, { ...slow, server });
  changes.note(server, (now) => {
    const known = new Set([...now.items.map(({ id }) => id), ...now.feeds.map(({ url }) => url)]);
    return {
      ...now,
      items: [...now.items, ...answer.items.filter(({ id }) => !known.has(id))],
      feeds: [...now.feeds, ...answer.feeds.filter(({ url }) => !known.has(url))],
    };
  });
  return answer;
}

export const addPractice = (link: { url: string; title?: string }) => add(link);

/** The practices that go when one is removed, or a feed by its URL. */
export function removedWith(id: Id, { feeds, items }: PracticeCatalog): PracticeItem[] {
  const feed = feeds.find(({ url }) => url === id);
  return items.filter((item) => (feed ? feedOf(feeds, item) === feed : item.id === id));
}

/** Removes a practice, or a feed by its URL. */
export function removePractice(id: Id) {
  const server = practiceServer();
  const without = (read: PracticeCatalog): PracticeCatalog => {
    const gone = removedWith(id, read);
    return {
      ...read,
      feeds: read.feeds.filter(({ url }) => url !== id),
      items: read.items.filter((item) => !gone.includes(item)),
    };
  };
  return changes.make(server, without, () => post(path, { action: 'remove', id }, practiceCatalog, { server }));
}

/** Moves a practice to another style; null goes back to the one that its title suggests, which only the server knows. */
export async function setPracticeStyle(id: Id, chosen: string[] | null) {
  const server = practiceServer();
  const answer = await post(path, { action: 'style', id, path: chosen }, practiceCatalog, { server });
  const changed = chosen
    ? { style: chosen.at(-1) ?? '', style_path: chosen, style_custom: true }
    : { ...answer.items.find((item) => item.id === id), style_custom: false };
  changes.note(server, (now) => ({
    ...now,
    items: now.items.map((item) => (item.id === id ? { ...item, ...changed } : item)),
  }));
  return answer;
}

/** Paths in a response resolve against the server that gave it. */
const videoAt = (server: string) =>
  v.pipe(
    text,
    v.transform((address) => urlAt(address, knownMove(server) ?? server)),
  );

export const watchPracticeItem = (id: Id, server = practiceServer()) => {
  const watchable = v.object({ video: videoAt(server), youtube_id: text, start_s: number });
  return post(path, { action: 'watch', id }, watchable, { ...slow, server });
};

/** Asks a server to prepare an offline copy; `kept` is "ready" once `video` can be fetched. */
export const keepPracticeItem = (id: Id, server: string) =>
  post(path, { action: 'keep', id }, v.object({ kept: text, video: videoAt(server) }), { server });

export const startBreathing = (pattern: string, minutes: number) =>
  post(path, { action: 'breathe', pattern, minutes }, v.object({ title: text }), whereShown);

/** Stops what plays after some minutes; 0 turns the timer off. */
export async function setPracticeSleep(minutes: number): Promise<void> {
  const server = practiceServer();
  const answer = await post(path, { action: 'sleep', minutes }, v.object({ sleep: maybe(sleepTimer) }), { server });
  const receivedAt = Date.now();
  changes.note(server, ({ sleep, ...now }) => {
    const timer = minutes > 0 && sleep ? { left_s: minutes * 60, fade_s: sleep.fade_s } : undefined;
    return { ...now, sleep: answer.sleep ?? (sleep && { ...sleep, timer, receivedAt }) };
  });
}

const found = v.object({
  id,
  ...texts('title', 'youtube_id', 'art', 'channel'),
  duration_s: maybe(v.number()),
  /** It is in the catalogue already. */
  saved: flag,
});
export type FoundPractice = v.InferOutput<typeof found>;

export const discoverPractice = ({ q, style }: { q?: string; style?: string } = {}, signal?: AbortSignal) => {
  const answer = v.object({ items: list(found), styles: list(v.string()) });
  return get(withQuery('/practice/discover', filled({ q, style })), answer, { ...slow, signal });
};

const teacher = v.object({
  ...texts('name', 'photo', 'photo_large', 'region', 'description', 'website', 'url'),
  ...v.entriesFromList(['followers', 'free_tracks', 'courses'], maybe(id)),
});
export type TeacherProfile = v.InferOutput<typeof teacher>;

export const fetchPracticeTeacher = (name: string, signal?: AbortSignal) =>
  get(withQuery('/practice/teacher', { name }), v.object({ profile: maybe(teacher) }), { ...slow, signal });

/** Adds a video from this device to the practices, on the server that provides them. */
export async function uploadPracticeVideo(file: File, onProgress: (sent: number) => void, signal?: AbortSignal) {
  const server = serviceServer(path);
  const { path: upload } = await uploadFile(file, server, { name: 'video', onProgress, signal }).catch((error) => {
    throw statusOf(error) === 0 ? new ApiError(translate('media.practiceUploadUnreached'), 0) : error;
  });
  onProgress(1);
  const title = file.name.replace(/\.[^.]*$/, '') || undefined;
  return add({ upload, title }, server);
}
