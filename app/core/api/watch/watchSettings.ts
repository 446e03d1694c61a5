import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { flag, list, text, texts } from '~/lib/data/fields';

const app = v.object({ id: v.string(), ...texts('label', 'mode'), on: flag, modes: list(v.string()) });

const addon = v.object({
  id: v.string(),
  /** `install` adds it to its app; `web` is the fallback when that app doesn't open. */
  ...texts('name', 'address', 'install', 'web'),
});

const watchSettings = v.object({
  open_in: list(app),
  addons: list(addon),
  suggested: list(v.object({ address: v.string(), name: text, note: text })),
});

/** Which apps open a title, and what is added to them. */
export type WatchSettings = v.InferOutput<typeof watchSettings>;

const path = '/watch/settings';
const change = (body: object) => post(path, body, watchSettings);

export const fetchWatchSettings = (signal?: AbortSignal) => get(path, watchSettings, signal);
export const setWatchOpenIn = (id: string, on: boolean) => change({ open_in: { [id]: on } });
export const setWatchOpenInMode = (id: string, mode: string) => change({ open_in_mode: { [id]: mode } });
export const addWatchAddon = (address: string) => change({ addons: { add: address } });
export const removeWatchAddon = (id: string) => change({ addons: { remove: id } });
