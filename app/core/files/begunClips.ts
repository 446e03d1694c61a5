import * as v from 'valibot';
import { addPart, deleteParts, readParts } from '~/core/cache/fileDb';
import { pageId, whenPageEnds } from '~/core/device/livePages';
import { byDevice, pendingFile } from '~/core/model/sharedFiles';
import { boxOf } from '~/core/sessions/drafts/box';
import { flag, maybe, text, validItems } from '~/lib/data/fields';
import { randomUuid } from '~/lib/data/randomUuid';
import { storedStore } from '~/lib/store';
import { isNamed } from './pendingFiles';

const begunClip = v.object({
  id: v.string(),
  draftKey: v.string(),
  /** The server to upload to, if that is not the one of the thread. */
  server: maybe(v.string()),
  /** The page that has it. */
  page: v.string(),
  /** In ms. */
  at: v.number(),
  type: text,
  /** The recording is over. */
  ended: flag,
});
export type BegunClip = v.InferOutput<typeof begunClip>;

function clipExtension(type: string): string {
  if (type.includes('ogg')) return 'ogg';
  return type.includes('mp4') ? 'm4a' : 'webm';
}

const digits = (...parts: number[]) => parts.map((part) => String(part).padStart(2, '0')).join('');

/** Local time as "20260105-090307". */
const clipStamp = (at: Date) =>
  `${digits(at.getFullYear(), at.getMonth() + 1, at.getDate())}-${digits(at.getHours(), at.getMinutes(), at.getSeconds())}`;

const clipName = (type: string, at: number) => `voice-clip-${clipStamp(new Date(at))}.${clipExtension(type)}`;

/** The recorded chunks as a file that is named after the time, in ms. */
export const clipFile = (chunks: Blob[], type: string, at: number): File =>
  new File(chunks, clipName(type, at), { type: type.split(';')[0] });

/** The path under which words name a clip until it is stored. */
const pendingClip = ({ id, type, at }: Pick<BegunClip, 'id' | 'type' | 'at'>) =>
  pendingFile(byDevice, id, clipName(type, at));

/** Voice clips that are being recorded, or not stored yet. What they hold is in the device's database. */
const begunClips = storedStore('mivora.composer.clips', validItems(begunClip), []);

export const findClip = (id: string) => begunClips.get().find((clip) => clip.id === id);

const patchClip = (id: string, change: Partial<BegunClip>) =>
  begunClips.set((all) => all.map((clip) => (clip.id === id ? { ...clip, ...change } : clip)));

/** Call it once a clip is stored elsewhere, or thrown away. */
export function forgetClip(id: string): void {
  begunClips.set((all) => all.filter((clip) => clip.id !== id));
  void deleteParts(id);
}

/** Keeps a recording while it is made, because a phone may end the page at any moment. */
export function keepClip(of: Pick<BegunClip, 'draftKey' | 'server' | 'type'>) {
  const clip = { ...of, id: randomUuid(), page: pageId(), at: Date.now(), ended: false };
  const { id } = clip;
  let count = 0;
  begunClips.set((all) => [...all, clip]);
  return {
    pending: pendingClip(clip),
    add(part: Blob): void {
      count += 1;
      void addPart(id, count, part);
    },
    end: () => patchClip(id, { ended: true }),
  };
}

/** Hands over what an ended page has recorded of a clip. Nobody gets it twice. */
export function takeOverClip({ id, page, at }: BegunClip, take: (parts: Blob[]) => void): void {
  whenPageEnds(page, at, async () => {
    // Another tab may have taken it over.
    if (findClip(id)?.page !== page) return;
    patchClip(id, { page: pageId() });
    take(await readParts(id));
  });
}

/** Gives clips that no words name back to their box. */
export function returnClips(): void {
  for (const clip of begunClips.get()) if (!isNamed(clip.id)) boxOf(clip.draftKey).attach([pendingClip(clip)]);
}
