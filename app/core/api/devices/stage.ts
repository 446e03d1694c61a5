import * as v from 'valibot';
import { type CallOptions, get, post, rawAnswer } from '~/core/api/call';
import { refusal } from '~/core/net/apiError';
import { readAnswer, routedFetch } from '~/core/net/request';
import { jsonPost } from '~/core/net/timedFetch';
import { isPhoneSession } from '~/core/sessions/ids';
import { flags, list, maybe, shownText, text, texts } from '~/lib/data/fields';

/** Whether a device shows what is playing, and who cast it there. */
const stage = v.object({
  /** "on", "off" or "auto". */
  mode: text,
  ...flags('auto', 'live'),
  by: text,
  by_name: shownText,
  /** When this cast began; also serves as its id. */
  at: maybe(v.number()),
});
export type StageRecord = v.InferOutput<typeof stage>;

const screen = v.object({
  id: v.string(),
  name: shownText,
  by_name: shownText,
  ...texts('stage', 'by'),
  ...flags('auto', 'stage_live'),
});
export type StageScreen = v.InferOutput<typeof screen>;

/** The devices that can show what plays. */
export const fetchStageDevices = (signal?: AbortSignal) =>
  get('/devices/stage', v.object({ screens: list(screen), self: text }), signal);

const staged = v.object({ stage: maybe(stage) });

export const setDeviceStage = (id: string, stage: 'on' | 'off' | 'auto', options?: CallOptions) =>
  post('/devices/stage', { id, stage }, staged, options);
export const setDeviceStageAuto = (id: string, auto: boolean, options?: CallOptions) =>
  post('/devices/stage', { id, auto }, staged, options);

export const followState = v.object({
  /** The device that this one follows; empty when none. */
  phone: text,
  /** `view` is "list", "thread" or "page"; older servers name a session alone. */
  name: shownText,
  ...texts('view', 'session', 'path', 'title'),
  stage: maybe(stage),
});

/** The device whose view this one mirrors, and that view. */
export type FollowState = v.InferOutput<typeof followState>;

/** These calls concern this device, so they always go to the current server. */
async function ask<T>(path: string, answer: v.GenericSchema<unknown, T>, init: RequestInit): Promise<T> {
  const response = await routedFetch(path, { cache: 'no-store', limitMs: 20_000, ...init }, null);
  const read = await readAnswer(response, init.signal ?? undefined);
  if (!response.ok) throw refusal(response, read);
  return v.parse(answer, read);
}

const off = jsonPost({ on: false });

export const fetchFollowState = (signal?: AbortSignal) => ask('/device/follow', followState, { signal });
export const stopFollowing = () => ask('/device/follow', followState, off);
export const leaveStage = () => ask('/device/stage', rawAnswer, off);

/** A device's location in the app, as reported to its followers. */
export interface DeviceView {
  view: 'list' | 'thread' | 'page';
  session?: string;
  path: string;
}

/** Reports this device's view to the current server. Chats that live on this phone can't be opened by other devices. */
export const reportView = ({ view, session, path }: DeviceView) => {
  const isOnPhone = session !== undefined && isPhoneSession(session);
  return ask(
    '/device/view',
    rawAnswer,
    jsonPost(isOnPhone ? { view: 'page', path: '/messages' } : { view, session, path }),
  );
};
