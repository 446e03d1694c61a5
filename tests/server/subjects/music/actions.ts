/*
 * Carries out the actions of the music player by changing the shared `Music` state and its
 * `TrackQueue` in place. Most actions first turn the body into a track or an address, then change
 * the queue, the radio or the votes. The radio reaches the player through `refill`, which the
 * queue calls when it has no further track, so `radio` and `refill` have to be set and cleared
 * together.
 */
import { HttpError, type Json } from '../../http/answers';
import type { StandIn } from '../../StandIn';
import { outputOf } from '../speech/outputs';
import { type Music, mixSong, videoIdOf, votesOn } from './musicState';
import { songTrack } from './sampleTracks';
import type { Track } from './TrackQueue';

const moveMs = 1_500;

function trackAt({ known }: Music, uri: string): Track {
  const id = videoIdOf(uri);
  // An exact address wins; otherwise another form of address with the same video id will do.
  // Without the test of `id`, two addresses that have no video id would count as equal.
  const track = known.get(uri) ?? [...known.values()].find((one) => id && videoIdOf(one.uri) === id);
  // An unknown address is named after its last piece: "file:/music/tide.mp3" becomes "tide.mp3".
  return track ?? { uri, title: id ? 'A video from a link' : (uri.split(/[/:]/).at(-1) ?? uri), seconds: 1_800 };
}

/** The track that a body names, by address, by artist and title, or by free text. */
function requestedTrack(music: Music, { uri, find, play }: Json): Track {
  // Thrown before any lookup, so callers that ask for the track first leave the queue and the
  // radio as they were.
  if (music.held) throw new HttpError(409, `held: ${music.held}`, { held: true });
  if (typeof uri === 'string') return trackAt(music, uri);
  // `Object` turns a missing `find` into an empty object and a string into a wrapper without these
  // fields, so both fall back to the default title. An object may give artist and title itself.
  const { artist = '', title = String(play ?? find) }: { artist?: string; title?: string } = Object(find);
  return [...music.known.values()].find(({ song }) => song === title) ?? songTrack(title, artist);
}

function stopRadio({ radio, player }: Music): void {
  // Guarded so that stopping a radio that is already off does not overwrite `last`.
  if (radio.on) Object.assign(radio, { on: false, last: radio.seed || 'the DJ', next: [] });
  player.refill = () => undefined;
}

/** Lines up all other known songs, and keeps them coming round. */
export function startRadio(music: Music, kind = ''): void {
  const { radio, player, known } = music;
  const next = [...known.values()].filter(({ song, uri }) => song && uri !== player.track?.uri);
  Object.assign(radio, { on: true, kind, next, seed: kind ? '' : (player.track?.song ?? player.track?.title ?? '') });
  // Drops what was lined up after the current track, so that the next step finds the end of the
  // queue and calls `refill`.
  player.queue.splice(player.index + 1);
  // Each track goes from the front to the back: A, B, C plays A and leaves B, C, A. The list
  // therefore never runs dry unless it began empty.
  player.refill = () => {
    const track = radio.next.shift();
    if (track) radio.next.push(track);
    return track;
  };
  if (!player.track) player.load([player.refill() ?? songTrack('Night Ferry', 'The Harbour Lights')]);
}

function steerRadio(music: Music, body: Json): void {
  const { radio, player } = music;
  if (body.off) {
    stopRadio(music);
  } else if (body.play) {
    // The sort is stable, so choosing C from A, B, C gives C, A, B. With the radio on and nothing
    // else queued, `next()` then takes C through `refill`.
    radio.next.sort((one, other) => Number(other.uri === body.play) - Number(one.uri === body.play));
    player.next();
  } else {
    // Loaded before the radio starts, because `startRadio` takes its seed from the current track
    // and leaves that track out of the list.
    if (body.uri) player.load([requestedTrack(music, body)]);
    startRadio(music, body.dj ? 'dj' : '');
  }
}

function play(music: Music, body: Json): void {
  const track = requestedTrack(music, body);
  stopRadio(music);
  music.player.load([track], Number(body.start ?? 0));
}

/** Votes on the song that the body names, or else on the one that plays. */
function vote(music: Music, body: Json, change: (votes: ReturnType<typeof votesOn>) => Json): Json {
  const named = body.uri ?? (body.find && requestedTrack(music, body).uri);
  const uri = named ? String(named) : music.player.track?.uri;
  if (!uri) throw new HttpError(409, 'nothing is playing');
  // Without a named song the vote goes to the chapter that plays: 320 seconds into a mix with
  // starts at 0, 312 and 510, that is the one at 312. A bed suggestion counts for the whole mix
  // unless the body gives a start.
  const start = named || body.action === 'bed' ? body.start : mixSong(music)?.start;
  const votes = votesOn(music, uri, start);
  Object.assign(votes, change(votes));
  return named ? { voted: votes } : {};
}

function setRoom({ rooms }: Music, { id, on, volume }: Json): void {
  const room = rooms?.find((one) => one.id === id);
  if (!room?.connected) throw new HttpError(502, 'the speaker did not answer');
  Object.assign(room, on === undefined ? { volume } : { on });
}

/** What an action returns is added to the player's state in the answer. */
// biome-ignore lint/suspicious/noConfusingVoidType: most actions return nothing
type Action = (music: Music, body: Json, server: StandIn) => Json | void;

/** The actions of POST `/music`. */
export const actions: Record<string, Action> = {
  play,
  book: play,
  add(music, body) {
    const track = requestedTrack(music, body);
    if (music.player.track) music.player.queue.push(track);
    else music.player.load([track]);
  },
  song(music) {
    play(music, { play: 'Night Ferry' });
    return { song: { when: 'now' } };
  },
  pause: ({ player }) => player.pause(),
  resume: ({ player }) => player.pause(false),
  seek: ({ player }, { to }) => player.seek(Number(to) * 1_000),
  'seek-by': ({ player }, { by }) => player.seek(player.positionMs + Number(by) * 1_000),
  next: ({ player }) => player.next(),
  prev: ({ player }) => player.previous(),
  stop(music) {
    stopRadio(music);
    music.player.load([]);
  },
  like: (music, body) => vote(music, body, () => ({ liked: true, disliked: false })),
  unlike: (music, body) => vote(music, body, () => ({ liked: false })),
  dislike(music, body) {
    const answer = vote(music, body, () => ({ liked: false, disliked: true }));
    // Skips after the vote, since the vote may be for the track that plays now.
    if (music.radio.on && !body.uri) music.player.next();
    return answer;
  },
  undislike: (music, body) => vote(music, body, () => ({ disliked: false })),
  bed: (music, body) => vote(music, body, () => ({ bed_suggested: !body.off })),
  rotation: (music, body) =>
    vote(music, body, ({ rotation }) => ({ rotation: Math.max(-3, Math.min(3, rotation + Number(body.step))) })),
  radio: steerRadio,
  room: setRoom,
  move(music, _body, server) {
    music.move = { state: 'moving', to: outputOf(server, 'music').current };
    // The answer already shows the move as under way; the timer clears it later.
    server.timers.after(moveMs, () => {
      music.move = undefined;
    });
  },
  mood(music, { mood }) {
    music.mood = String(mood);
  },
};
