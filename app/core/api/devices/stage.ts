import * as v from 'valibot';
import { get, post, whole } from '~/core/api/call';
import { refusal } from '~/core/net/apiError';
import { jsonPost } from '~/core/net/jsonPost';
import { routedFetch } from '~/core/net/request';
import { isPhoneSession } from '~/core/sessions/ids';
import { flags, list, maybe, text, texts } from '~/lib/data/fields';

/** Whether a device shows what plays now, and who sent it there. */
const stage = v.object({
  /** "on", "off" or "auto". */
  mode: text,
  ...flags('auto', 'live'),
  ...texts('by', 'by_name'),
  /** The time at which this sending began; it names it. */
  at: maybe(v.number()),
});
export type StageRecord = v.InferOutput<typeof stage>;

const screen = v.object({ id: v.string(), ...texts('name', 'stage', 'by', 'by_name'), ...flags('auto', 'stage_live') });
export type StageScreen = v.InferOutput<typeof screen>;

/** The devices that can show what plays. */
export const fetchStageDevices = (signal?: AbortSignal) =>
  get('/devices/stage', v.object({ screens: list(screen), self: text }), signal);

const staged = v.object({ stage: maybe(stage) });

export const setDeviceStage = (id: string, stage: 'on' | 'off' | 'auto') =>
  post('/devices/stage', { id, stage }, staged);
export const setDeviceStageAuto = (id: string, auto: boolean) => post('/devices/stage', { id, auto }, staged);

export const followState = v.object({
  /** The device that this one follows; empty when none. */
  phone: text,
  /** `view` is "list", "thread" or "page"; older servers name a session alone. */
  ...texts('name', 'view', 'session', 'path', 'title'),
  stage: maybe(stage),
});

/** Which device's view this one mirrors, and where that one is. */
export type FollowState = v.InferOutput<typeof followState>;

/** These are about this very device, so they go to the current server and to no other. */
async function ask<T>(path: string, answer: v.GenericSchema<unknown, T>, init: RequestInit): Promise<T> {
  const response = await routedFetch(path, { cache: 'no-store', ...init }, null);
  if (!response.ok) throw refusal(response);
  return v.parse(answer, await response.json());
}

const off = jsonPost({ on: false });

export const fetchFollowState = (signal?: AbortSignal) => ask('/device/follow', followState, { signal });
export const stopFollowing = () => ask('/device/follow', followState, off);
export const leaveStage = () => ask('/device/stage', whole, off);

/** Where a device is in the app, as the devices that follow it are told. */
export interface DeviceView {
  view: 'list' | 'thread' | 'page';
  session?: string;
  path: string;
}

/** Tells the current server what this device shows. No other device can open a chat that lives on this phone. */
export const reportView = ({ view, session, path }: DeviceView) => {
  const isOnPhone = session !== undefined && isPhoneSession(session);
  return ask(
    '/device/view',
    whole,
    jsonPost(isOnPhone ? { view: 'page', path: '/messages' } : { view, session, path }),
  );
};
