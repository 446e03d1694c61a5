import { Capacitor, type PluginListenerHandle, registerPlugin } from '@capacitor/core';
import * as v from 'valibot';

/**
 * The only access to the phone shell that may host the page. Every native feature is a wrapper in this folder, which
 * returns a fallback in a browser and on failure, unless its caller shows the error.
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
 * A shell plugin by name. Methods the shell lacks reject with "not implemented". Wrappers that share a plugin each
 * declare the methods they use.
 */
export function registerNativePlugin<Methods extends object>(name: string): Methods & Listening {
  if (!plugins.has(name)) plugins.set(name, registerPlugin(name));
  return plugins.get(name) as Methods & Listening;
}

/** Whether the shell has a plugin. */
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

/** A file on the device as an address that the page can fetch. Unlike a path, the phone's own address is encoded already. */
export const deviceFileUrl = (file: string) =>
  Capacitor.convertFileSrc(file.startsWith('/') ? file.replace(/[#%?]/g, encodeURIComponent) : file);

/** Calls a plugin. Returns the fallback in a browser and on any failure. */
export async function call<T>(fallback: T, ask: () => Promise<T>): Promise<T> {
  if (!isNative()) return fallback;
  try {
    return await ask();
  } catch {
    return fallback;
  }
}

/** Calls a plugin and returns whether it succeeded; false in a browser. */
export const succeeds = (act: () => Promise<unknown>): Promise<boolean> => call(false, () => act().then(() => true));

/** Calls a plugin and parses its result. An invalid result counts as a failure. */
export const callParsed = <T, N>(
  fallback: N,
  schema: v.GenericSchema<unknown, T>,
  ask: () => Promise<unknown>,
): Promise<T | N> => call<T | N>(fallback, async () => v.parse(schema, await ask()));

/** As `callParsed`, for a change that the user makes: it rejects with what the phone says against it. */
export const changeParsed = async <T>(schema: v.GenericSchema<unknown, T>, ask: () => Promise<unknown>): Promise<T> =>
  v.parse(schema, await ask());

/** Calls a plugin without waiting. Does nothing in a browser, and ignores failures. */
export function fireAndForget(say: () => Promise<unknown>): void {
  if (isNative()) say().catch(() => {});
}

/** Whether a plugin's error only says that the installed shell is older than the method. */
export const isNotImplemented = (error: unknown) =>
  /not implemented|unimplemented/i.test(error instanceof Error ? error.message : String(error));

/** The error code of a plugin's rejection. */
export const refusalCode = (error: unknown) => (error as { code?: unknown } | undefined)?.code;

/**
 * Subscribes to a plugin event, dropping payloads that fail the schema. Unsubscribing takes effect immediately, even
 * while the shell is still registering the listener.
 */
export function listen<T>(
  plugin: string,
  event: string,
  schema: v.GenericSchema<unknown, T>,
  listener: (value: T) => void,
): () => void {
  if (!isNative()) return () => {};
  let cancelled = false;
  let handle: PluginListenerHandle | undefined;
  const heard = (payload: unknown) => {
    const checked = v.safeParse(schema, payload ?? {});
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

/** Memoises an async call for the life of the page, including a rejection. */
export function once<T>(ask: () => Promise<T>): () => Promise<T> {
  let answer: Promise<T> | undefined;
  return () => {
    answer ??= ask();
    return answer;
  };
}

/**
 * Syncs a value to the shell: only changes are sent, and failures are ignored. `compared` selects what counts as a
 * change.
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
