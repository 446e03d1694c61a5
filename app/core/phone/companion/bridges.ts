import * as v from 'valibot';
import { deviceFileUrl, hasPluginMethod, isNative, registerNativePlugin } from '~/core/device/bridge';
import { pageHook } from '~/core/native/pageHooks';
import { deviceRule } from '~/core/native/rules';
import { isRecord } from '~/lib/data/records';

type Method =
  | 'state'
  | 'ask'
  | 'open'
  | 'status'
  | 'signIn'
  | 'signOut'
  | 'providerApps'
  | 'chats'
  | 'messages'
  | 'send'
  | 'sendMedia'
  | 'react'
  | 'read'
  | 'media'
  | 'startEvents'
  | 'applySettings'
  | 'lastApplied'
  | 'copyNow'
  | 'showRecoveryCode'
  | 'setBackupEnabled'
  | 'backupNow'
  | 'backupStatus'
  | 'restoreBackup'
  | 'matrixStatus'
  | 'matrixSignIn'
  | 'matrixVerify'
  | 'matrixSignOut';

interface Listening {
  addListener(event: 'event', listener: (event: unknown) => void): Promise<{ remove(): Promise<unknown> }>;
}

/** The companion app that bridges the user's messaging networks on the phone, or a test's fake. */
export type PhoneBridges = Listening & Partial<Record<Method, (request?: object) => Promise<unknown>>>;

declare module '~/core/native/pageHooks' {
  interface PageHooks {
    __fakePhoneBridges?: PhoneBridges;
  }
}

const plugin = registerNativePlugin<PhoneBridges>('PhoneBridges');

const fake = () => pageHook('__fakePhoneBridges');

function bridges(): PhoneBridges | undefined {
  if (deviceRule('local_bridges') === false) return undefined;
  return fake() ?? (isNative() ? plugin : undefined);
}

/** Whether this device can have the companion at all. */
export const mayHaveCompanion = () => bridges() !== undefined;

/** Whether the companion supports a method; older versions lack newer ones. */
export function hasCompanionMethod(method: Method): boolean {
  if (!bridges()) return false;
  const played = fake();
  return played ? played[method] !== undefined : hasPluginMethod('PhoneBridges', method);
}

const jsonText = v.object({ json: v.string() });

/** Most companion results are JSON inside a string. */
const opened = (answer: unknown): unknown => (v.is(jsonText, answer) ? JSON.parse(answer.json) : answer);

/**
 * Calls the companion and returns its unvalidated result. Rejects with "no companion" if it or the method is missing.
 */
export async function askCompanion(method: Method, request?: object): Promise<unknown> {
  const companion = bridges();
  if (!companion || !hasCompanionMethod(method)) throw new Error('no companion');
  return opened(await companion[method]?.(request));
}

/** Calls the companion and returns whether it succeeded. */
export const tryCompanion = (method: Method, request?: object): Promise<boolean> =>
  askCompanion(method, request).then(
    () => true,
    () => false,
  );

/** A file of the companion as an address that the page can fetch. */
export const companionFileUrl = (path: string) => (fake() ? path : deviceFileUrl(path));

/** Streams events of the phone's chats until aborted. Rejects if the companion doesn't support events. */
export async function followCompanion(
  hear: (event: Record<string, unknown>) => void,
  signal?: AbortSignal,
): Promise<void> {
  const heard = (event: unknown) => {
    if (signal?.aborted || !isRecord(event)) return;
    try {
      hear({ ...(opened(event) as object), ...event });
    } catch {
      // Ignore invalid events.
    }
  };
  const listening = await bridges()?.addListener('event', heard);
  const stop = () => void listening?.remove().catch(() => {});
  if (signal?.aborted) return stop();
  signal?.addEventListener('abort', stop);
  await askCompanion('startEvents');
}

export type PhoneEvent = 'mivora:phone-bridges' | 'mivora:phone-settings' | 'mivora:phone-backup';

/** Notifies the rest of the page that the phone's chats have changed. */
export const dispatchPhoneEvent = (event: PhoneEvent) => void globalThis.dispatchEvent?.(new Event(event));
