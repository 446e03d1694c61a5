import * as v from 'valibot';
import { pageId, whenPageEnds } from '~/core/device/livePages';
import { addPart, deleteParts, readParts } from '~/core/phone/fileDb';
import { flag, text, validItems } from '~/lib/data/fields';
import { randomUuid } from '~/lib/data/randomUuid';
import { storedStore } from '~/lib/store';

const begunClip = v.object({
  id: v.string(),
  draftKey: v.string(),
  /** The page that has it. */
  page: v.string(),
  /** In ms. */
  at: v.number(),
  type: text,
  /** The recording is over. */
  ended: flag,
});
type BegunClip = v.InferOutput<typeof begunClip>;

/** Voice clips that are being recorded, or not stored yet. What they hold is in the device's database. */
const begunClips = storedStore('mivora.composer.clips', validItems(begunClip), []);

export const isClipBegun = (id: string) => begunClips.get().some((clip) => clip.id === id);

function forget(id: string): void {
  begunClips.set((all) => all.filter((clip) => clip.id !== id));
  void deleteParts(id);
}

/** Keeps a recording while it is made, because a phone may end the page at any moment. */
export function keepClip(draftKey: string, type: string) {
  const id = randomUuid();
  let count = 0;
  begunClips.set((all) => [...all, { id, draftKey, page: pageId(), at: Date.now(), type, ended: false }]);
  return {
    add(part: Blob): void {
      count += 1;
      void addPart(id, count, part);
    },
    end: () => begunClips.set((all) => all.map((clip) => (clip.id === id ? { ...clip, ended: true } : clip))),
    /** Call it once the clip is stored elsewhere, or thrown away. */
    forget: () => forget(id),
  };
}

/** Hands over the clips of a box whose page has ended. Call `forget` once one is stored elsewhere. */
export function takeCutOffClips(
  draftKey: string,
  take: (parts: Blob[], clip: BegunClip, forget: () => void) => void,
): void {
  for (const clip of begunClips.get()) {
    const { id, page, at } = clip;
    if (clip.draftKey !== draftKey || page === pageId()) continue;
    whenPageEnds(page, at, async () => {
      // Another tab may have taken it over.
      if (!begunClips.get().some((one) => one.id === id && one.page === page)) return;
      begunClips.set((all) => all.map((one) => (one.id === id ? { ...one, page: pageId() } : one)));
      const parts = await readParts(id);
      if (parts.length) take(parts, clip, () => forget(id));
      else forget(id);
    });
  }
}
