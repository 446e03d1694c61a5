import type { Channel, LocalNotificationsPlugin } from '@capacitor/local-notifications';
import { call, fireAndForget, isNative, once, registerNativePlugin } from '~/core/device/bridge';
import { deviceRule } from '~/core/native/rules';
import { translate } from '~/i18n/runtime';
import { backgroundNotifyStatus, clearNotifier, isAppInBackground, isNotifierActive } from './backgroundNotify';

const plugin = registerNativePlugin<LocalNotificationsPlugin>('LocalNotifications');

const channels = (): Channel[] => [
  {
    id: 'replies',
    name: translate('settings.channelReplies'),
    description: translate('settings.channelRepliesDescription'),
    importance: 3,
    visibility: 1,
  },
  {
    id: 'replies-quiet',
    name: translate('settings.channelQuiet'),
    description: translate('settings.channelQuietDescription'),
    importance: 2,
    visibility: 1,
  },
  {
    id: 'needs-you',
    name: translate('settings.channelNeedsYou'),
    description: translate('settings.channelNeedsYouDescription'),
    importance: 5,
    visibility: 1,
    vibration: true,
  },
];

/** Creates the notification channels shown in the phone's settings. */
const ensureNotificationChannels = once(() =>
  call(undefined, async () => {
    for (const channel of channels()) await plugin.createChannel(channel);
  }),
);

const askPermission = once(() =>
  call(undefined, async () => {
    const { display } = await plugin.checkPermissions();
    if (display !== 'prompt' && display !== 'prompt-with-rationale') return;
    await plugin.requestPermissions();
    // If the notifier may post from now on, the page must not.
    await backgroundNotifyStatus();
  }),
);

const mayNotify = () => isNative() && deviceRule('notifications') !== 'off';

/** Asks the user once whether the app may post notifications, if the phone wants to be asked. */
export async function requestNotificationPermission(): Promise<void> {
  if (mayNotify()) await askPermission();
}

/** A stable notification id for a text, so that a newer notification replaces the older one. */
export function notificationIdOf(text: string): number {
  let hash = 0;
  for (let at = 0; at < text.length; at += 1) hash = (Math.imul(hash, 31) + text.charCodeAt(at)) | 0;
  return hash & 0x7fffffff || 1;
}

interface Notification {
  id: number;
  title: string;
  body: string;
  channelId: 'replies' | 'replies-quiet' | 'needs-you';
  /** What a tap opens. */
  extra: { session: string } | { route: string };
}

async function post(notification: Notification): Promise<void> {
  await ensureNotificationChannels();
  const look = { smallIcon: 'ic_notification', iconColor: '#7FD1AE', autoCancel: true };
  await call(undefined, async () => void (await plugin.schedule({ notifications: [{ ...notification, ...look }] })));
}

const nameOf = (title: string, id: string) => title || id.slice(0, 8);

/**
 * Posts a notification for a reply (or a question, if `urgent`) while the app is in the background and the shell's
 * notifier is not active.
 */
export async function notifyReply(session: string, title: string, label: string, urgent: boolean): Promise<void> {
  if (!mayNotify() || !isAppInBackground() || isNotifierActive()) return;
  const repliesTo = deviceRule('notifications') === 'quiet' ? 'replies-quiet' : 'replies';
  await post({
    id: notificationIdOf(session),
    title: `${label} · ${nameOf(title, session)}`,
    body: translate(urgent ? 'settings.notifyWaiting' : 'settings.notifyTapToOpen'),
    channelId: urgent ? 'needs-you' : repliesTo,
    extra: { session },
  });
}

const routes: Record<string, string> = { '(inbox)': '/organiser?view=inbox', '(keep)': '/share' };

/** Posts a notification for a failed upload of a shared file. The key is its thread, or another target in brackets. */
export async function notifyShareFailed(key: string, title: string, heading: string): Promise<void> {
  if (!mayNotify() || !isAppInBackground()) return;
  await post({
    id: notificationIdOf(`share-failed:${key}`),
    title: heading,
    body: translate('share.upload.notifyBody', { title: nameOf(title, key) }),
    channelId: 'needs-you',
    extra: key.startsWith('(') ? { route: routes[key] ?? '/new' } : { session: key },
  });
}

/** Removes a thread's notifications, both the page's and the notifier's. */
export function clearThreadNotification(session: string): void {
  fireAndForget(() => plugin.cancel({ notifications: [{ id: notificationIdOf(session) }] }));
  clearNotifier(session);
}
