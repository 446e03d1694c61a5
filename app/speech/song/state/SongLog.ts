import type * as musicLogApi from '~/core/api/media/musicBed';
import type { SongEvent } from '~/core/api/media/musicBed';
import type { SongStatus } from '~/core/native/speech/song';
import type { Id } from '~/lib/data/fields';
import type { Clock } from '~/lib/time';
import type { PlayingSong } from './playingSong';

export interface SongLogDeps
  extends Pick<typeof musicLogApi, 'fetchMusicLog' | 'logSongEvent' | 'logSongStarted' | 'sendSongVerdict'> {
  clock: Clock;
  offers(flag: 'music_sung' | 'speech_music_log', server: string): Promise<boolean>;
}

/** One song's entry in the server's music log. */
interface SongLogRecord {
  server: string;
  kind: 'tune' | 'sing_out';
  key: string;
  /** Every event waits for this, so that an early end still finds its entry. */
  logId: Promise<Id | undefined> | undefined;
  /** The last level written. */
  level?: number;
}

/** What is known about a song at the moment it leaves. */
export interface SongExit {
  why: string;
  position: number;
  nearEnd: boolean;
  stopAsked: boolean;
}

const lateReasonMs = 1_000;
const levelQuietMs = 1_500;
const repeatAfterMs = 15 * 60_000;
const openTuneSeconds = 900;

/** How a song ended; undefined when it plays on elsewhere (as radio or backing music) or nobody knows. */
function outcomeOf({ why, nearEnd, stopAsked }: SongExit): 'ended' | 'stopped' | undefined {
  if (why) return why === 'ended' || why === 'stopped' ? why : undefined;
  if (stopAsked) return 'stopped';
  return nearEnd ? 'ended' : undefined;
}

export const songDetails = ({ title, artist, video_id }: SongStatus) => ({ title, artist, video_id });

const tuneKey = ({ title, artist }: SongStatus) => [title, artist].filter(Boolean).join(' — ') || 'tune';

const ignore = () => undefined;

/** Writes what became of each song into the server's music log. Failures are ignored. */
export class SongLog {
  private record: SongLogRecord | undefined;
  /** The exit of a song that left without a reason, while one may still arrive. */
  private pending: { exit: SongExit; cancel(): void } | undefined;
  private cancelLevelWrite: (() => void) | undefined;
  private readonly loggedAt = new Map<string, number>();

  constructor(private readonly deps: SongLogDeps) {}

  /** Logs that an outro plays. Resolves to its entry's id, unless it was logged a short while ago. */
  started(song: PlayingSong): Promise<Id | undefined> {
    const send = async () => (await this.deps.logSongStarted(song.key, songDetails(song), song.server)).log_id;
    return this.logSongOnce('started', song, send);
  }

  kept(song: PlayingSong): void {
    const send = () => this.deps.sendSongVerdict(song.key, 'kept', songDetails(song), song.server);
    void this.logSongOnce('kept', song, send);
  }

  /** Opens the record of a new song. An outro brings the id that `started` gave. */
  open(song: PlayingSong, logId?: Promise<Id | undefined>): void {
    const { server, key } = song;
    if (song.tune)
      this.record = { server, kind: 'tune', key: tuneKey(song), logId: this.logTuneStart(song).catch(ignore) };
    else if (key) this.record = { server, kind: 'sing_out', key, logId };
  }

  /** Another song has replaced the open one. */
  skipped(position: number): void {
    const record = this.close();
    if (record) this.writeOutcome(record, 'skipped', position);
  }

  left(exit: SongExit): void {
    const record = this.close();
    if (!record) return;
    if (exit.why) this.finish(record, exit);
    else this.waitForReason(record, exit);
  }

  /** A poll can find the song gone just before the phone's event says why. */
  lateReason(why: string): void {
    if (this.pending && !this.pending.exit.why) this.pending.exit = { ...this.pending.exit, why };
  }

  /** Logs a level from 0 to 100, once the user has stopped moving it. */
  noteLevel(level: number): void {
    const { record } = this;
    if (!record) return;
    this.cancelLevelWrite?.();
    this.cancelLevelWrite = this.deps.clock.after(levelQuietMs, () => {
      if (level === record.level) return;
      record.level = level;
      this.writeSongEvent(record, { event: 'volume', level }).catch(ignore);
    });
  }

  private close(): SongLogRecord | undefined {
    const { record } = this;
    this.record = undefined;
    this.cancelLevelWrite?.();
    return record;
  }

  private waitForReason(record: SongLogRecord, exit: SongExit): void {
    this.pending?.cancel();
    const cancel = this.deps.clock.after(lateReasonMs, () => {
      this.finish(record, this.pending?.exit ?? exit);
      this.pending = undefined;
    });
    this.pending = { exit, cancel };
  }

  private finish(record: SongLogRecord, exit: SongExit): void {
    const outcome = outcomeOf(exit);
    if (outcome) this.writeOutcome(record, outcome, exit.position);
  }

  private writeOutcome(record: SongLogRecord, event: string, position: number): void {
    this.writeSongEvent(record, { event, pos_s: Math.max(0, Math.round(position * 10) / 10) }).catch(ignore);
  }

  private async writeSongEvent({ server, kind, key, logId }: SongLogRecord, event: SongEvent): Promise<void> {
    if (!(await this.deps.offers('speech_music_log', server))) return;
    const log_id = await logId;
    await this.deps.logSongEvent({ ...event, kind, ...(log_id === undefined ? { key } : { log_id }) }, server);
  }

  private async logSongOnce<T>(
    what: string,
    { key, server }: PlayingSong,
    send: () => Promise<T>,
  ): Promise<T | undefined> {
    const name = JSON.stringify([what, key, server]);
    const now = this.deps.clock.now();
    if (now - (this.loggedAt.get(name) ?? -Infinity) < repeatAfterMs) return undefined;
    this.loggedAt.set(name, now);
    try {
      if (await this.deps.offers('music_sung', server)) return await send();
    } catch {
      // Forgotten below, so that the next reading tries again.
    }
    this.loggedAt.delete(name);
    return undefined;
  }

  /** The server usually opens a tune's entry itself when it makes the tune; that one is continued. */
  private async logTuneStart(song: PlayingSong): Promise<Id | undefined> {
    const { server } = song;
    if (!(await this.deps.offers('speech_music_log', server))) return undefined;
    const items = await this.deps.fetchMusicLog(server, { limit: 5, kind: 'tune' });
    const now = this.deps.clock.now() / 1_000;
    const entry = items.find(({ ended_at, started_at }) => !ended_at && now - started_at < openTuneSeconds);
    const named = entry ? { log_id: entry.id } : { key: tuneKey(song), title: song.title, artist: song.artist };
    const answer = await this.deps.logSongEvent({ event: 'started', kind: 'tune', ...named }, server);
    return answer.log_id ?? entry?.id;
  }
}
