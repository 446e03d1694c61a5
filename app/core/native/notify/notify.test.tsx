/*
 * Runs the notification and bubble modules against a fake shell, which answers plugin calls from a
 * table, records them and fires events. The tests set the conditions a post depends on, namely the
 * device rule, pause or resume, and the notifier's status, then look at what was scheduled. Those
 * conditions live in module state that carries over from one test to the next, so a test that
 * relies on them has to set them first.
 */
import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

const shell = installFakeShell({
  LocalNotifications: { createChannel: {}, schedule: {}, cancel: {}, checkPermissions: { display: 'prompt' } },
  BackgroundNotify: { status: {}, openBubble: {}, clear: {} },
});
/**
 * Imported dynamically because static imports would be hoisted above installFakeShell, and these
 * modules register their plugins as they load.
 */
const { setDeviceRules } = await import('~/core/native/rules');
const { backgroundNotifyStatus, bubbleShape } = await import('./backgroundNotify');
const { openBubble } = await import('./bubbles');
const { clearThreadNotification, notificationIdOf, notifyReply, notifyShareFailed } = await import('./notifications');
const { onNotificationOpen } = await import('./backgroundNotify');
const { watchAppPause } = await import('./backgroundNotify');

watchAppPause();

const session = 'morning-walk-notes';
/**
 * Asking for the status again is what makes the module note it: whether the notifier is active,
 * and the bubble shape.
 */
const notifier = (status: object) => {
  shell.plugins.BackgroundNotify = { ...shell.plugins.BackgroundNotify, status };
  return backgroundNotifyStatus();
};
const ruled = (value: string) =>
  setDeviceRules('https://home.test', { kind: null, rules: { notifications: { value, source: 'owner' } } });

/** The notification posted since the last call. */
function posted() {
  // splice empties the whole call log, so other calls have to be checked before posted() runs.
  const [request, ...more] = shell.calls.splice(0).filter(([method]) => method === 'LocalNotifications.schedule');
  expect(more).toEqual([]);
  return request && (request[1] as { notifications: object[] }).notifications[0];
}

test('a reply notifies once, only if enabled and in the background', async () => {
  const reply = (title = '', urgent = false) => notifyReply(session, title, 'New reply', urgent);
  await reply();
  expect(posted()).toBeUndefined();

  document.dispatchEvent(new Event('pause'));
  await reply();
  expect(shell.calls.filter(([method]) => method.endsWith('createChannel'))).toHaveLength(3);
  expect(posted()).toMatchObject({
    id: notificationIdOf(session),
    title: 'New reply · morning-',
    body: 'Tap to open the thread',
    channelId: 'replies',
    extra: { session },
  });

  ruled('quiet');
  await reply('Walk');
  expect(posted()).toMatchObject({ title: 'New reply · Walk', channelId: 'replies-quiet' });
  await reply('Walk', true);
  expect(posted()).toMatchObject({ body: 'Waiting for you in Mivora', channelId: 'needs-you' });

  // Active needs both flags: with these the page stays silent even for an urgent reply, and with
  // `permitted` false it posts again.
  await notifier({ enabled: true, permitted: true });
  await reply('Walk', true);
  expect(posted()).toBeUndefined();
  await notifier({ enabled: true, permitted: false });
  await reply();
  expect(posted()).toBeDefined();

  ruled('off');
  await reply('Walk', true);
  await notifyShareFailed('(inbox)', 'a.jpg', 'Not uploaded');
  expect(posted()).toBeUndefined();
});

test('a failed upload notifies even with the notifier active, and a tap opens the retry', async () => {
  ruled('on');
  document.dispatchEvent(new Event('pause'));
  await notifier({ enabled: true, permitted: true });
  const targets = {
    '(inbox)': { route: '/organiser?view=inbox' },
    '(keep)': { route: '/share' },
    '(new)': { route: '/new' },
    [session]: { session },
  };
  // '(new)' has no entry in the routes table and reaches '/new' through the fallback; a key
  // without a bracket is itself the session.
  for (const [key, extra] of Object.entries(targets)) {
    await notifyShareFailed(key, 'a.jpg', 'Not uploaded');
    expect(posted()).toMatchObject({ title: 'Not uploaded', body: 'a.jpg · Tap to send it again', extra });
  }
  document.dispatchEvent(new Event('resume'));
  await notifyShareFailed('(keep)', 'a.jpg', 'Not uploaded');
  expect(posted()).toBeUndefined();
});

test('a shell that names no servers lets none be chosen', async () => {
  const serversOff = async (named: unknown) => (await notifier({ serversOff: named }))?.serversOff;
  expect(await serversOff(null)).toBeUndefined();
  expect(await serversOff(['https://home.test', 7])).toEqual(['https://home.test']);
});

test('a notification is found again by its text', async () => {
  // For 'abc': 97, then 97 × 31 + 98 = 3105, then 3105 × 31 + 99 = 96354. The empty text and the
  // last one both come to 0 after masking, and 0 is replaced by 1.
  expect(['abc', '', 'polygenelubricants'].map(notificationIdOf)).toEqual([96354, 1, 1]);
  shell.calls.length = 0;
  clearThreadNotification('abc');
  await expect
    .poll(() => shell.calls)
    .toEqual([
      ['LocalNotifications.cancel', { notifications: [{ id: 96354 }] }],
      ['BackgroundNotify.clear', { session: 'abc' }],
    ]);
});

test('a tap opens its thread or its place in the app, and nothing else', async () => {
  const opened: string[] = [];
  onNotificationOpen(
    (thread) => opened.push(thread),
    (route) => opened.push(route),
  );
  // Subscribing finishes asynchronously, and an event fired before that would reach no listener.
  await expect.poll(() => shell.listening('BackgroundNotify', 'open')).toBe(1);
  // Two of these four open something: the session wins over the route, '//evil.test' is not
  // accepted as an app path, and undefined holds no target.
  for (const extra of [{ session, route: '/share' }, { route: '/share' }, { route: '//evil.test' }, undefined]) {
    shell.fire('LocalNotifications', 'localNotificationActionPerformed', { notification: { extra } });
  }
  // For this event the route wins over the session.
  shell.fire('BackgroundNotify', 'open', { session, route: '/new?listen=1' });
  shell.fire('BackgroundNotify', 'open', { session });
  expect(opened).toEqual([session, '/share', '/new?listen=1', session]);
});

test('a disallowed bubble is distinguished from a failed one', async () => {
  expect(await openBubble(session, 'Walk')).toBe('ok');
  for (const [code, answer] of [
    ['not_allowed', 'not_allowed'],
    ['busy', 'failed'],
  ] as const) {
    shell.plugins.BackgroundNotify = { openBubble: () => Promise.reject(Object.assign(new Error(), { code })) };
    expect(await openBubble(session, 'Walk', true)).toBe(answer);
  }
  expect(bubbleShape()).toBeNull();
  await notifier({ bubbles: 'conv' });
  // 'round' is not one of the known modes, so the stored 'conv' stays.
  await notifier({ bubbles: 'round' });
  expect(bubbleShape()).toBe('conv');
});
