import { Capacitor, type PluginListenerHandle, registerPlugin } from '@capacitor/core';
import * as v from 'valibot';

/**
 * The only door to the phone shell that may host the page. Every native feature is a wrapper in this folder: it answers
 * a neutral value in a browser and on any failure, unless its caller shows the failure.
 */

/** Whether the page runs inside the phone shell. */
export function isNative(): boolean {
  try {
    return Capacitor.isNativePlatform();
  } catch {
    return false;
  }
}

interface Listening {
  addListener(event: string, listener: (payload: unknown) => void): Promise<PluginListenerHandle>;
}

const plugins = new Map<string, unknown>();

/**
 * A plugin of the shell by name; its methods answer "not implemented" where the shell lacks them. Wrappers that share a
 * plugin each name the methods they use.
 */
export function registerNativePlugin<Methods extends object>(name: string): Methods & Listening {
  if (!plugins.has(name)) plugins.set(name, registerPlugin(name));
  return plugins.get(name) as Methods & Listening;
}

/** Whether the shell brings a plugin at all. */
export const hasPlugin = (name: string) => isNative() && Capacitor.isPluginAvailable(name);

interface PluginHeader {
  name: string;
  methods: { name: string }[];
}

/** Whether the shell's plugin knows a method: older shells lack the newer ones. */
export function hasPluginMethod(plugin: string, method: string): boolean {
  const headers = (globalThis as { Capacitor?: { PluginHeaders?: PluginHeader[] } }).Capacitor?.PluginHeaders;
  return Boolean(headers?.find(({ name }) => name === plugin)?.methods.some(({ name }) => name === method));
}

/** A path on the device as an address that the page can fetch. */
export const deviceFileUrl = (path: string) => Capacitor.convertFileSrc(path);

/** Whether an address is one that `deviceFileUrl` gives. */
export const isShellFileUrl = (url: string) => /^https?:\/\/[^/]+\/_capacitor_(file|content)_/i.test(url);

/** Asks a plugin; a browser and any failure give the neutral answer. */
export async function call<T>(neutral: T, ask: () => Promise<T>): Promise<T> {
  if (!isNative()) return neutral;
  try {
    return await ask();
  } catch {
    return neutral;
  }
}

/** Has a plugin do something; false in a browser, and when it fails. */
export const succeeds = (act: () => Promise<unknown>): Promise<boolean> => call(false, () => act().then(() => true));

/** Asks a plugin for something of a known form. An answer of another form counts as a failure. */
export const askFor = <T, N>(
  neutral: N,
  form: v.GenericSchema<unknown, T>,
  ask: () => Promise<unknown>,
): Promise<T | N> => call<T | N>(neutral, async () => v.parse(form, await ask()));

/** Tells a plugin something. Nothing happens in a browser, and nobody hears of a failure. */
export function tell(say: () => Promise<unknown>): void {
  if (isNative()) say().catch(() => {});
}

/** Whether a plugin's error only says that the installed shell is older than the method. */
export const isNotImplemented = (error: unknown) =>
  /not implemented|unimplemented/i.test(error instanceof Error ? error.message : String(error));

/** The word by which a plugin names the reason of its refusal. */
export const refusalCode = (error: unknown) => (error as { code?: unknown } | undefined)?.code;

/**
 * Listens to a plugin's event; one that is not of the given form is dropped. The unsubscribe works at once, also while
 * the shell is still registering.
 */
export function listen<T>(
  plugin: string,
  event: string,
  form: v.GenericSchema<unknown, T>,
  listener: (value: T) => void,
): () => void {
  if (!isNative()) return () => {};
  let cancelled = false;
  let handle: PluginListenerHandle | undefined;
  const heard = (payload: unknown) => {
    const checked = v.safeParse(form, payload ?? {});
    if (checked.success && !cancelled) listener(checked.output);
  };
  const registered = async () => {
    handle = await registerNativePlugin(plugin).addListener(event, heard);
    if (cancelled) await handle.remove();
  };
  registered().catch(() => {});
  return () => {
    cancelled = true;
    handle?.remove().catch(() => {});
  };
}

/** Asks once in the page's life; every later call gets the same answer, a failure included. */
export function once<T>(ask: () => Promise<T>): () => Promise<T> {
  let answer: Promise<T> | undefined;
  return () => {
    answer ??= ask();
    return answer;
  };
}

/**
 * Mirrors a value of the page into the shell: only changes are sent, and failures are ignored. `compared` gives what
 * counts as a change, where that is not the value itself.
 */
export function mirror<T>(
  send: (value: T) => Promise<unknown>,
  compared: (value: T) => unknown = (value) => value,
): (value: T) => void {
  let last: string | undefined;
  return (value) => {
    const text = JSON.stringify(compared(value));
    if (!isNative() || text === last) return;
    last = text;
    send(value).catch(() => {});
  };
}
