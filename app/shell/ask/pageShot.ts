import { capturePage } from '~/core/native/files/capture';
import { sleep } from '~/lib/time';
import { buildPageCopy, drawPageCopy } from './pageCopy';

/** A screenshot of a page. It may still be rendering, and resolves to null on failure. */
export interface PageShot {
  id: string;
  picture: Promise<Blob | null>;
}

const phoneAnswersWithinMs = 1_500;

let kept: PageShot | undefined;

/** The latest picture, if it is the one with this id. */
export const pageShotFor = (id: string) => (kept?.id === id ? kept : undefined);

function renderedPicture(): Promise<Blob | null> {
  try {
    return drawPageCopy(buildPageCopy()).catch(() => null);
  } catch {
    return Promise.resolve(null);
  }
}

const newId = () => Date.now().toString(36) + Math.random().toString(36).slice(2, 6).padEnd(4, '0');

/** Takes a picture of the page as it is now. Only the latest is kept. */
export async function takePageShot(): Promise<PageShot> {
  const id = newId();
  const captured = await Promise.race([capturePage(), sleep(phoneAnswersWithinMs)]);
  const shot = { id, picture: captured ? Promise.resolve(captured) : renderedPicture() };
  kept = shot;
  return shot;
}
