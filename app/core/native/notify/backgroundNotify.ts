import * as v from 'valibot';
import { callParsed, changeParsed, fireAndForget, listen, registerNativePlugin } from '~/core/device/bridge';
import { currentServerBase } from '~/core/servers/serverBase';
import { field, filledText, flag, maybe, number, text, validItems } from '~/lib/data/fields';
import { isPageVisible } from '~/lib/dom/visibility';
import { readStored, writeStored } from '~/lib/storage';
import { isAppPath } from '~/lib/text';

const bubbleMode = v.picklist(['full', 'light', 'conv', 'off']);
export type BubbleMode = v.InferOutput<typeof bubbleMode>;

const notifierStatus = v.object({
  enabled: flag,
  /** The phone lets the app post notifications. */
  permitted: flag,
  state: text,
  alertsNeeds: maybe(v.boolean()),
  alertsWarn: maybe(v.boolean()),
  bubbles: maybe(bubbleMode),
  /** The phone lets bubbles float over other apps. */
  bubblesFloat: flag,
  serversOff: maybe(validItems(v.string())),
});

/**
 * The status of the shell's notifier, which watches the server while the page is suspended. Older shells omit some
 * fields.
 */
export type BackgroundNotifyStatus = v.InferOutput<typeof notifierStatus>;

interface NotifierPlugin {
  status(): Promise<unknown>;
  sync(request: { base: string }): Promise<unknown>;
  setEnabled(request: { enabled: boolean }): Promise<unknown>;
  setAlertLevels(levels: { needs?: boolean; warn?: boolean }): Promise<unknown>;
  setServerNotify(request: { server: string; on: boolean }): Promise<unknown>;
  setBubbles(request: { mode: BubbleMode }): Promise<unknown>;
  setLanguage(request: { language: string }): Promise<unknown>;
  clear(request: { session: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<NotifierPlugin>('BackgroundNotify');
const shapeKey = 'mivora.bubbles.shape';

let active = false;

/** Whether the notifier posts the replies by itself; the page then posts none. */
export const isNotifierActive = () => active;

/** The bubble shape last reported by the shell; null if never reported. */
export function bubbleShape(): BubbleMode | null {
  const stored = readStored(shapeKey);
  return v.is(bubbleMode, stored) ? stored : null;
}

function noted<Status extends BackgroundNotifyStatus | null>(status: Status): Status {
  if (status) active = status.enabled && status.permitted;
  if (status?.bubbles) writeStored(shapeKey, status.bubbles);
  return status;
}

const statusAfter = async (ask: () => Promise<unknown>) => noted(await callParsed(null, notifierStatus, ask));
const change = async (ask: () => Promise<unknown>) => noted(await changeParsed(notifierStatus, ask));

export const backgroundNotifyStatus = () => statusAfter(() => plugin.status());

/** Tells the notifier which server to follow. */
export const syncBackgroundNotify = () => statusAfter(() => plugin.sync({ base: currentServerBase() }));

export const setBackgroundNotify = (enabled: boolean) => change(() => plugin.setEnabled({ enabled }));

/** Which of the server's alerts it posts; only the levels given change. */
export const setAlertLevels = (levels: { needs?: boolean; warn?: boolean }) =>
  change(() => plugin.setAlertLevels(levels));

export const setServerNotify = (server: string, on: boolean) => change(() => plugin.setServerNotify({ server, on }));

export const setBubbleMode = (mode: BubbleMode) => change(() => plugin.setBubbles({ mode }));

export const setNotifierLanguage = (language: string) => fireAndForget(() => plugin.setLanguage({ language }));

/** Removes the notifier's notification for a thread. */
export const clearNotifier = (session: string) => fireAndForget(() => plugin.clear({ session }));

const roomMessage = v.object({ thread: filledText, at: number, title: text, sender: text });

/** A message from a person in a chat room. */
export const onRoomMessage = (listener: (thread: string, at: number, title: string, sender: string) => void) =>
  listen('BackgroundNotify', 'roomMessage', roomMessage, ({ thread, at, title, sender }) =>
    listener(thread, at, title, sender),
  );

let paused = false;

/** Starts tracking the shell's "pause" and "resume" events. */
export function watchAppPause(): void {
  globalThis.document?.addEventListener('pause', () => (paused = true));
  globalThis.document?.addEventListener('resume', () => (paused = false));
}

/** Whether the app is in the background. */
export const isAppInBackground = () => paused || !isPageVisible();

const target = v.object({ session: maybe(filledText), route: maybe(v.pipe(v.string(), v.check(isAppPath))) });
const tapped = field('notification', field('extra', target));

/** Calls the listener with the target of a tapped notification or bubble. Returns an unsubscribe function. */
export function onNotificationOpen(
  onSession: (session: string) => void,
  onRoute: (route: string) => void = () => {},
): () => void {
  const stops = [
    listen('LocalNotifications', 'localNotificationActionPerformed', tapped, ({ session, route }) => {
      if (session) onSession(session);
      else if (route) onRoute(route);
    }),
    listen('BackgroundNotify', 'open', target, ({ session, route }) => {
      if (route) onRoute(route);
      else if (session) onSession(session);
    }),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
