import * as v from 'valibot';
import { parseUrl } from '~/core/servers/serverBase';
import { maybeNumbers } from '~/lib/data/fields';

/** The state codes of the embedded YouTube player that matter here. */
export const playerStates = { ENDED: 0, PLAYING: 1, PAUSED: 2 } as const;

/** What an embedded player last reported. Positions are in seconds, moments in ms. */
export interface PlayerRecord {
  /** -1 until the first report. */
  state: number;
  time?: number;
  /** The moment at which `time` was the position. */
  at: number;
  /** The moment at which playing last stopped; 0 when it never has. */
  stoppedAt: number;
  stoppedTime?: number;
}

export const newPlayerState = (): PlayerRecord => ({ state: -1, at: 0, stoppedAt: 0 });

/** The player may pause itself just before the page learns that the screen went off. */
const stoppedWindowMs = 1_500;
const handshakeMs = 250;
const handshakeTries = 80;

/** The player's position, counted on from its last report while it plays. */
export function playerTime({ state, time, at }: PlayerRecord, now: number): number | undefined {
  if (time === undefined || state !== playerStates.PLAYING) return time;
  return time + Math.max(0, now - at) / 1000;
}

/** The position of a player that is playing, or was a moment ago. */
export function playingPosition(record: PlayerRecord, now: number): number | undefined {
  const { state, stoppedAt, stoppedTime } = record;
  if (state === playerStates.PLAYING) return playerTime(record, now);
  return state !== playerStates.ENDED && stoppedAt && now - stoppedAt <= stoppedWindowMs ? stoppedTime : undefined;
}

function setState(record: PlayerRecord, state: number, now: number): void {
  record.time = playerTime(record, now);
  if (record.state === playerStates.PLAYING && state !== playerStates.PLAYING) {
    record.stoppedTime = record.time;
    record.stoppedAt = now;
  }
  record.at = now;
  record.state = state;
}

const report = v.variant('event', [
  v.object({ event: v.literal('onReady') }),
  v.object({ event: v.literal('onStateChange'), info: v.number() }),
  v.object({
    event: v.picklist(['infoDelivery', 'initialDelivery']),
    info: v.object(maybeNumbers('playerState', 'currentTime')),
  }),
]);
const reportOrJson = v.union([report, v.pipe(v.string(), v.parseJson(), report)]);

/** Updates the record from a message of the player. Returns whether the message was one of its reports. */
export function applyPlayerMessage(record: PlayerRecord, message: unknown, now: number): boolean {
  const { success, output } = v.safeParse(reportOrJson, message);
  if (!success) return false;
  if (output.event === 'onStateChange') setState(record, output.info, now);
  else if (output.event !== 'onReady') {
    const { playerState, currentTime } = output.info;
    if (playerState !== undefined && playerState !== record.state) setState(record, playerState, now);
    if (currentTime !== undefined) Object.assign(record, { time: currentTime, at: now });
  }
  return true;
}

const originOf = (frame: HTMLIFrameElement) => parseUrl(frame.src)?.origin;

function post(frame: HTMLIFrameElement, message: object): void {
  const origin = originOf(frame);
  if (origin) frame.contentWindow?.postMessage(JSON.stringify(message), origin);
}

/** Sends a command to an embedded player; `seekTo` takes `[seconds, true]`. */
export function postPlayerCommand(
  frame: HTMLIFrameElement | null | undefined,
  name: 'pauseVideo' | 'playVideo' | 'seekTo',
  args: (number | boolean)[] = [],
): void {
  if (frame) post(frame, { event: 'command', func: name, args });
}

/**
 * Keeps the record up to date with the player in a frame. Only messages from that frame's window and the origin of its
 * `src` count. Returns a function that stops the tracking.
 */
export function trackPlayer(frame: HTMLIFrameElement, record: PlayerRecord): () => void {
  const askToReport = () => post(frame, { event: 'listening', id: 1, channel: 'widget' });
  let tries = 1;
  const handshake = setInterval(() => {
    askToReport();
    tries += 1;
    if (tries >= handshakeTries) clearInterval(handshake);
  }, handshakeMs);

  const onMessage = ({ source, origin, data }: MessageEvent) => {
    if (source !== frame.contentWindow || origin !== originOf(frame)) return;
    if (applyPlayerMessage(record, data, Date.now())) clearInterval(handshake);
  };
  window.addEventListener('message', onMessage);
  frame.addEventListener('load', askToReport);
  askToReport();

  return () => {
    clearInterval(handshake);
    window.removeEventListener('message', onMessage);
    frame.removeEventListener('load', askToReport);
  };
}
