/** Something that the player can play. */
export interface Track {
  uri: string;
  title: string;
  seconds: number;
  song?: string;
  artist?: string;
  album?: string;
  genre?: string;
  /** A picture's address; absent for a generated cover, empty for none. */
  art?: string;
  /** The songs of a mix or the chapters of a book; `start` is in seconds. */
  chapters?: { title: string; start: number; artist?: string }[];
}

const restartMs = 3_000;

/** A queue of tracks with a clock. It moves on when it is read, so it needs no timer. */
export class TrackQueue {
  queue: Track[] = [];
  index = 0;
  paused = false;
  /** Asked for a further track when the queue runs out, as by a radio. */
  refill: () => Track | undefined = () => undefined;
  private baseMs = 0;
  private since = 0;

  get track(): Track | undefined {
    this.catchUp();
    return this.queue[this.index];
  }

  get positionMs(): number {
    this.catchUp();
    return this.clockMs;
  }

  /** Replaces the queue and plays its first track from `start` seconds. */
  load(tracks: Track[], start = 0): void {
    this.queue = [...tracks];
    this.index = 0;
    this.paused = false;
    this.setClock(start * 1_000);
  }

  pause(paused = true): void {
    this.setClock(this.positionMs);
    this.paused = paused;
  }

  seek(ms: number): void {
    this.setClock(Math.min(Math.max(0, ms), (this.track?.seconds ?? 0) * 1_000));
  }

  next(): void {
    const further = this.index + 1 < this.queue.length ? undefined : this.refill();
    if (further) this.queue.push(further);
    this.index += 1;
    this.setClock(0);
    if (this.index >= this.queue.length) this.load([]);
  }

  previous(): void {
    if (this.positionMs <= restartMs) this.index = Math.max(0, this.index - 1);
    this.setClock(0);
  }

  private get clockMs(): number {
    return this.baseMs + (this.paused ? 0 : Date.now() - this.since);
  }

  private setClock(ms: number): void {
    this.baseMs = ms;
    this.since = Date.now();
  }

  private catchUp(): void {
    for (let track = this.queue[this.index]; track; track = this.queue[this.index]) {
      const beyond = this.clockMs - track.seconds * 1_000;
      if (beyond < 0) return;
      this.next();
      this.setClock(beyond);
    }
  }
}
