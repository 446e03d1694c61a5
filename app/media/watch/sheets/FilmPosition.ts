import type { Id } from '~/lib/data/fields';
import { readStored, writeStored } from '~/lib/storage';

const nearlyOver = 0.9;
const storeEverySeconds = 5;

/** Remembers where the user is in a free film, until it is nearly over. */
export class FilmPosition {
  /** Where the film resumes, in seconds. */
  readonly start: number;
  private readonly key: string;
  private stored = 0;

  constructor(filmId: Id) {
    this.key = `mivora.media.watch.free.pos.${filmId}`;
    const seconds = Number(readStored(this.key));
    this.start = Number.isFinite(seconds) && seconds > 0 ? seconds : 0;
  }

  /** Follows the video's time. Returns whether the film is nearly over. */
  update(position: number, duration: number): boolean {
    if (!(duration > 0)) return false;
    const isOver = position >= duration * nearlyOver;
    if (isOver) this.forget();
    else if (Math.abs(position - this.stored) >= storeEverySeconds) {
      writeStored(this.key, String(Math.floor(position)));
      this.stored = position;
    }
    return isOver;
  }

  forget(): void {
    writeStored(this.key, '');
  }
}
