import type { SongStatus } from '~/core/native/speech/song';
import type { Store } from '~/lib/store';
import type { Clock } from '~/lib/time';
import { hasVideoId, type PlayingSong, songEnd, songIdentity, songPosition } from './playingSong';
import type { SongLog } from './SongLog';

interface SongMirrorDeps {
  clock: Clock;
  song: Store<PlayingSong | null>;
  /** The server whose reply is being read, or has just ended. */
  server(): string;
  log: SongLog;
  loadVotes(song: SongStatus): void;
  /** The user has kept the song or started a radio from it, perhaps with a headset's key. */
  onSteered(): void;
}

const driftSeconds = 1.5;
const nearEndSeconds = 2;
const shownFields = ['title', 'artist', 'key', 'video_id', 'end_s', 'dur_s', 'kept', 'tune'] as const;

/** Whether a reading only confirms the position that is already counted up from the older one. */
const saysNothingNew = (before: PlayingSong, next: PlayingSong) =>
  shownFields.every((field) => before[field] === next[field]) &&
  Math.abs(songPosition(before, next.at) - next.pos_s) < driftSeconds;

/** Folds the phone's readings into the current song, and tells the music log what changed. */
export class SongMirror {
  private stopAsked = false;

  constructor(private readonly deps: SongMirrorDeps) {}

  /** The user stops the song from the page, which explains it if it leaves without a reason. */
  noteStopAsked(): void {
    this.stopAsked = true;
  }

  takeSongReading(reading: SongStatus): void {
    const { clock, song, server, log, onSteered } = this.deps;
    const before = song.get();
    if (reading.kept || reading.why === 'radio') onSteered();

    if (reading.up) {
      const isSame = before && songIdentity(before) === songIdentity(reading);
      this.takePlaying(before, { ...reading, at: clock.now(), server: isSame ? before.server : server() });
    } else if (before) this.takeLeaving(before, reading.why);
    else if (reading.why) log.lateReason(reading.why);
  }

  private takePlaying(before: PlayingSong | null, next: PlayingSong): void {
    const { song, log, loadVotes } = this.deps;
    const isOutro = Boolean(next.key) && !next.tune;
    const sameKey = before?.key === next.key;
    const logId = isOutro ? log.started(next) : undefined;
    if (isOutro && next.kept && !(sameKey && before?.kept)) log.kept(next);

    if (!before || songIdentity(before) !== songIdentity(next)) {
      if (before) log.skipped(songPosition(before, next.at));
      this.stopAsked = false;
      log.open(next, sameKey ? undefined : logId);
    }
    if (!next.tune && hasVideoId(next) && next.video_id !== before?.video_id) loadVotes(next);
    if (!before || !saysNothingNew(before, next)) song.set(next);
  }

  private takeLeaving(before: PlayingSong, why: string): void {
    const { clock, song, log } = this.deps;
    const position = songPosition(before, clock.now());
    const end = songEnd(before);
    log.left({ why, position, nearEnd: end > 0 && position >= end - nearEndSeconds, stopAsked: this.stopAsked });
    song.set(null);
  }
}
