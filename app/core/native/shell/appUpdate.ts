import * as v from 'valibot';
import { callParsed, fireAndForget, isNative, listen, registerNativePlugin } from '~/core/device/bridge';
import { flag, maybe, text } from '~/lib/data/fields';

const time = maybe(v.union([v.string(), v.number()]));

/** A newer build that can be installed. */
const offer = v.object({ versionCode: v.union([v.string(), v.number()]), built_at: time, published: time });
export type UpdateOffer = v.InferOutput<typeof offer>;

const record = {
  /** "downloading", "installing", "failed", or something quieter. */
  state: text,
  offer: maybe(offer),
  /** From 0 to 1, where it is known. */
  progress: maybe(v.number()),
  /** Why the last attempt failed. */
  note: text,
};

/** The update state of one app. */
export type UpdateRecord = v.InferOutput<v.ObjectSchema<typeof record, undefined>>;

const status = v.object({
  ...record,
  /** The companion app, which the shell updates too. */
  bridges: maybe(
    v.object({
      ...record,
      /** The installed copy can't be updated in place. */
      mismatch: flag,
    }),
  ),
});
export type AppUpdateStatus = v.InferOutput<typeof status>;

interface UpdatePlugin {
  status(): Promise<unknown>;
  check(request: object): Promise<unknown>;
  install(request: { app?: 'bridges' }): Promise<unknown>;
  webReady(request: { build: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<UpdatePlugin>('AppUpdate');

/** Calls the listener with the update state, now and on every change. Returns an unsubscribe function. */
export function followAppUpdate(listener: (status: AppUpdateStatus) => void): () => void {
  if (!isNative()) return () => {};
  let stopped = false;
  const take = (answer: AppUpdateStatus | null) => {
    if (answer && !stopped) listener(answer);
  };
  const unsubscribe = listen('AppUpdate', 'changed', status, take);
  void callParsed(null, status, () => plugin.status()).then(take);
  void callParsed(null, status, () => plugin.check({})).then(take);
  return () => {
    stopped = true;
    unsubscribe();
  };
}

const installAnswer = v.fallback(v.object({ needsPermission: flag }), { needsPermission: false });

/** Starts an update. False when the user must first allow this app to install others; a failure is thrown. */
export async function installUpdate(app: 'mivora' | 'bridges' = 'mivora'): Promise<boolean> {
  const answer = await plugin.install(app === 'bridges' ? { app } : {});
  return !v.parse(installAnswer, answer).needsPermission;
}

declare const __BUILD__: string;

/** Tells the shell that this build loaded, so it can roll back one that doesn't. */
export const reportWebReady = () => fireAndForget(() => plugin.webReady({ build: __BUILD__ }));
