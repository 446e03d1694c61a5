import type { AudioOutput, HouseSpeaker } from '~/core/api/speech/audioOutputs';
import { byServer } from '~/core/net/routing/byServer';
import { changesOver } from '~/core/net/routing/changesOver';
import { serviceServer } from '~/core/net/routing/serviceServers';
import { mergedStore } from '~/core/servers/serverStore';
import { steadyNow } from '~/lib/time';
import type { MusicState } from './music';

type Fields = Readonly<Record<string, unknown>>;
type Change = (read: MusicState) => MusicState;

/** After this time the player's own word counts, whatever was pressed. */
const longestMs = 5_000;
/** By how much a reported position may be off. */
const slackMs = 5_000;
/** The key for the previous track begins the current one anew if more of it has played. */
export const restartMs = 3_000;
const mostRotation = 3;

/** Names what was pressed, to tell the key or the row that waits for the player. */
export const pressName = (action: string, fields: Fields = {}) => JSON.stringify([action, fields]);

/** Whether the player doesn't report yet what was pressed. A second press would do it again. */
export const isAwaited = (state: Pick<MusicState, 'awaits'> | undefined, action: string, fields?: Fields) =>
  state?.awaits?.includes(pressName(action, fields)) === true;

const playsSame = ({ now: one }: MusicState, { now: other }: MusicState) =>
  one?.uri === other?.uri && one?.title === other?.title && one?.queue?.pos === other?.queue?.pos;

/** The state after some time in which nothing else has happened. */
function playedOn(state: MusicState, ms: number): MusicState {
  const { now } = state;
  if (now?.pos_ms === undefined || now.paused) return state;
  return { ...state, now: { ...now, pos_ms: now.pos_ms + ms } };
}

/** How a key or a row of the player shows that it was pressed, until the player reports what came of it. */
function pressed(action: string, fields: Fields, before: MusicState): Change {
  const at = steadyNow();
  const position = before.now?.pos_ms ?? 0;
  const goesOn = (read: MusicState) => {
    const ahead = (read.now?.pos_ms ?? 0) - position;
    const sameRadio = read.radio?.on === before.radio?.on;
    return playsSame(before, read) && sameRadio && ahead > -slackMs && ahead < steadyNow() - at + slackMs;
  };
  const until =
    (isOpen: (read: MusicState) => boolean, now?: { pos_ms: number; paused?: boolean }): Change =>
    (read) => {
      const ms = steadyNow() - at;
      if (ms > longestMs || !isOpen(read)) return read;
      const shown = now && read.now?.pos_ms !== undefined ? { ...read, now: { ...read.now, ...now } } : undefined;
      return { ...(shown ? playedOn(shown, ms) : read), awaits: [...(read.awaits ?? []), pressName(action, fields)] };
    };
  const seekTo = (ms: number) => until(goesOn, { pos_ms: Math.max(0, ms) });

  if (action === 'pause' || action === 'resume') {
    const paused = action === 'pause';
    return until((read) => playsSame(before, read) && read.now?.paused === !paused, { pos_ms: position, paused });
  }
  if (action === 'seek') return seekTo(Number(fields.to) * 1_000);
  if (action === 'seek-by') return seekTo(position + Number(fields.by) * 1_000);
  if (action === 'prev' && position > restartMs) return pressed('seek', { to: 0 }, before);
  return until(goesOn);
}

/** How often a song comes round after a step up or down. */
export const rotationAfter = (level: number | undefined, step: unknown) =>
  Math.max(-mostRotation, Math.min(mostRotation, (level ?? 0) + Number(step)));

/** What a vote makes of the votes on what plays. It may name another song, also by its artist and title. */
function voted(action: string, { uri, find, start, step, off }: Fields, before: MusicState): Change {
  const { now, whole, mix_song } = before;
  if (find || (uri && uri !== now?.uri) || (start !== undefined && start !== mix_song?.start)) return (read) => read;
  // A song inside a mix is named with its start, and the whole mix without.
  const isWhole = whole !== undefined && uri !== undefined && start === undefined;
  const votes =
    action === 'rotation'
      ? { rotation: rotationAfter((isWhole ? whole : before).rotation, step) }
      : { verdict: action.startsWith('un') ? null : action };
  return (read) => {
    if (!playsSame(before, read) || read.mix_song?.key !== mix_song?.key) return read;
    if (action === 'bed') return { ...read, bed: { suggested: !off } };
    return isWhole ? { ...read, whole: { ...read.whole, ...votes } } : { ...read, ...votes };
  };
}

/** What an action makes of the player's state, from what that was before. */
function changeOf(action: string, fields: Fields, before: MusicState): Change {
  switch (action) {
    case 'like':
    case 'unlike':
    case 'dislike':
    case 'undislike':
    case 'bed':
    case 'rotation':
      return voted(action, fields, before);
    case 'mood':
      return (read) => (read.mood ? { ...read, mood: { ...read.mood, id: String(fields.mood) } } : read);
    case 'room': {
      const change = (room: HouseSpeaker) => (room.id === fields.id ? { ...room, ...fields } : room);
      return (read) => {
        const { where } = read;
        return where?.rooms ? { ...read, where: { ...where, rooms: where.rooms.map(change) } } : read;
      };
    }
    case 'add':
    case 'move':
    case 'song':
      return (read) => read;
    default:
      return pressed(action, fields, before);
  }
}

const changes = changesOver<MusicState>();
/** What each server's player has said last, and when. */
const last = byServer<{ state: MusicState; at: number } | undefined>(mergedStore({}), undefined);

const playerServer = () => serviceServer('/music');

/** What the player has said, with what was changed here and it doesn't report yet. */
function shown<S extends MusicState>(server: string, state: S): S {
  last.set(server, { state, at: steadyNow() });
  return { ...state, ...changes.over(server, state) };
}

export async function readPlayer(fetch: () => Promise<MusicState>): Promise<MusicState> {
  const server = playerServer();
  return shown(server, await changes.read(server, fetch));
}

/** What is shown of the player by now. */
function current(server: string): MusicState | undefined {
  const known = last.get(server);
  return known && changes.over(server, playedOn(known.state, steadyNow() - known.at));
}

/** Sends an action to the player. Real ones often answer with the state before it. */
export async function changePlayer<A extends MusicState>(
  action: string,
  fields: Fields,
  send: () => Promise<A>,
): Promise<A> {
  const server = playerServer();
  const before = current(server);
  return shown(server, await changes.make(server, before ? changeOf(action, fields, before) : (read) => read, send));
}

/** Shows which output was chosen until the player reports it. Where it plays by now, only the player knows. */
export const showOutput = ({ next, overridden }: AudioOutput) =>
  changes.note(playerServer(), (read) => (read.where ? { ...read, where: { ...read.where, next, overridden } } : read));

/** When to ask the player again, in ms: soon while it doesn't report what was pressed. */
export const playerPollMs = () => (current(playerServer())?.awaits ? 1_000 : 3_000);
