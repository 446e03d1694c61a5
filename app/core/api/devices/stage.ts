import * as v from 'valibot';
import { isPhoneSession } from '~/core/model/ids';
import { type CallOptions, type ChangeOptions, get, post, rawAnswer } from '~/core/net/call';
import { currentServerBase } from '~/core/servers/serverBase';
import { flags, type Id, id, list, maybe, shownText, text, texts } from '~/lib/data/fields';

/** Whether a device shows what is playing, and who cast it there. */
const stage = v.object({
  /** "on", "off" or "auto". */
  mode: text,
  ...flags('auto', 'live'),
  by: v.fallback(id, ''),
  by_name: shownText,
  /** When this cast began; also serves as its id. */
  at: maybe(v.number()),
});
export type StageRecord = v.InferOutput<typeof stage>;

const screen = v.object({
  id,
  name: shownText,
  by_name: shownText,
  stage: text,
  by: v.fallback(id, ''),
  ...flags('auto', 'stage_live'),
});
export type StageScreen = v.InferOutput<typeof screen>;

/** The devices that can show what plays. */
export const fetchStageDevices = (options?: CallOptions) =>
  get('/devices/stage', v.object({ screens: list(screen), self: v.fallback(id, '') }), options);

const staged = v.object({ stage: maybe(stage) });

export const setDeviceStage = (id: Id, stage: 'on' | 'off' | 'auto', options: ChangeOptions) =>
  post('/devices/stage', { id, stage }, staged, options);
export const setDeviceStageAuto = (id: Id, auto: boolean, options: ChangeOptions) =>
  post('/devices/stage', { id, auto }, staged, options);

export const followState = v.object({
  /** The device that this one follows; empty when none. */
  phone: v.fallback(id, ''),
  /** `view` is "list", "thread" or "page"; older servers name a session alone. */
  name: shownText,
  ...texts('view', 'session', 'path', 'title'),
  stage: maybe(stage),
});

/** The device whose view this one mirrors, and that view. */
export type FollowState = v.InferOutput<typeof followState>;

// These calls concern this device. Without a server they go to the current one, whatever thread they name.
export const fetchFollowState = (signal?: AbortSignal, server = currentServerBase()) =>
  get('/device/follow', followState, { signal, server });
export const stopFollowing = (server = currentServerBase()) =>
  post('/device/follow', { on: false }, followState, { server });
export const leaveStage = () => post('/device/stage', { on: false }, rawAnswer, { server: currentServerBase() });

/** A device's location in the app, as reported to its followers. */
export interface DeviceView {
  view: 'list' | 'thread' | 'page';
  session?: string;
  path: string;
}

/** Reports this device's view to the current server. Chats that live on this phone can't be opened by other devices. */
export const reportView = ({ view, session, path }: DeviceView) => {
  const isOnPhone = session !== undefined && isPhoneSession(session);
  const shown = isOnPhone ? { view: 'page', path: '/messages' } : { view, session, path };
  return post('/device/view', shown, rawAnswer, { server: currentServerBase() });
};
