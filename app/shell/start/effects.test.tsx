/*
 * Runs the app's launch listeners and effects in a real browser page against a fake phone shell, a
 * stubbed fetch and a clock that the tests set. Each test opens a path, fires events as the phone
 * would, and then checks the router's place, the calls to the shell or the requests sent.
 * Pairings, clock and logs are reset around each test, but the modules and their stores live for
 * the whole run, so some tests tidy up after themselves or depend on what earlier ones did.
 */
import { type ReactNode, useEffect, useState } from 'react';
import { createBrowserRouter, type Location, useLocation } from 'react-router';
import { RouterProvider } from 'react-router/dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { installFakeShell } from '~/core/native/fakeShell';
import { followByEar } from '~/lib/dom/visibility';
import { render } from '~/lib/testing/render';

/**
 * The promise's executor runs at once, so this holds the real resolver before any test starts. The
 * permission request stays open until a test calls it, and stays answered from then on.
 */
let allowNotifications = () => {};
const notificationsAllowed = new Promise<void>((resolve) => {
  allowNotifications = resolve;
});
const shell = installFakeShell({
  Screen: { blackContext: {}, off: { off: true }, kind: { kind: 'tablet' } },
  BackgroundNotify: { sync: {}, setLanguage: {}, status: { enabled: true, permitted: true } },
  LocalNotifications: { checkPermissions: { display: 'prompt' }, requestPermissions: () => notificationsAllowed },
  Speech: { askQuietAccess: {} },
  Assist: {},
  ShareIn: {},
  App: { getInfo: { version: '2.1', build: '77' } },
});
/**
 * Loaded dynamically, since static imports would be evaluated before the fake shell is installed,
 * and whatever these modules do on loading should already find it.
 */
const { wireCore } = await import('~/core/wire');
const { AppEffects } = await import('./AppEffects');
const { LaunchListeners } = await import('./LaunchListeners');
const { useFirstContentShown } = await import('./firstContent');
const { Redirect, useRedirect } = await import('./redirects');
const { Sheet } = await import('~/shell/overlay/Sheet');
const { waitingStore } = await import('~/core/sessions/drafts/drafts');
const { canReloadUnasked } = await import('./reloadForParts');
const { reportBuild } = await import('./reportBuild');
const { waitingShares } = await import('~/core/native/files/shareIn');
const { isNotifierActive } = await import('~/core/native/notify/backgroundNotify');
const { followMove } = await import('~/core/net/routing/moved');
const { makeCurrent, moveServer, storedPairings, switchPairing, writeOtherPairings } = await import(
  '~/core/servers/pairings'
);
wireCore();

const home = 'https://home.test';
const boat = 'https://boat.test';
const sent: string[] = [];
let now = 0;
// Only the clock is held still. Timers run on, so polling and delayed work go ahead while the time
// stays where a test put it.
vi.spyOn(Date, 'now').mockImplementation(() => now);

vi.stubGlobal('fetch', async (url: string, { method = 'GET', body, headers }: RequestInit = {}) => {
  const token = new Headers(headers).get('Authorization')?.replace('Bearer ', '');
  sent.push(`${method} ${url} ${token} ${body ?? ''}`.trim());
  return Response.json({});
});

const pairing = (token: string, base: string) => ({
  token,
  device_id: '',
  name: '',
  server: { name: '', base },
  pairedAt: 0,
});
const unpair = () => makeCurrent(null);

// Tests unpair, switch and move servers, so both pairings are written anew: home as the current
// one, boat among the others.
beforeEach(async () => {
  now = 1_000_000;
  await makeCurrent(pairing('home-token', home));
  await writeOtherPairings([pairing('boat-token', boat)]);
});
// Tests count the entries exactly, so none may carry over into the next one.
afterEach(() => {
  sent.length = 0;
  shell.calls.length = 0;
});

/**
 * Called through a closure in `open`, so a test can replace it after the page has rendered.
 */
let askSpoken = async () => '';

/** The listeners act on the location that they were last rendered with, which lags behind the router's. */
function LocationProbe({ onRendered }: { onRendered: (location: Location) => void }) {
  const location = useLocation();
  useEffect(() => void onRendered(location), [location, onRendered]);
  return null;
}

/**
 * The address is set before the router is created, because the router reads its first location
 * from there. `place` gives path, query and state as last rendered, and undefined before the first
 * effect has run.
 */
async function open(path: string, screen?: ReactNode) {
  let rendered: Location | undefined;
  history.pushState(null, '', path);
  const router = createBrowserRouter([
    {
      path: '*',
      element: (
        <>
          {screen}
          <LaunchListeners spokenThread={() => askSpoken()} dockedThread={() => ''} />
          <AppEffects />
          <LocationProbe
            onRendered={(location) => {
              rendered = location;
            }}
          />
        </>
      ),
    },
  ]);
  await render(<RouterProvider router={router} />);
  // An event fired before the listener is there would be lost. Exactly one also means that the
  // page of the previous test has let go of its own.
  await expect.poll(() => shell.listening('ShareIn', 'share')).toBe(1);
  const place = () => rendered && [rendered.pathname + rendered.search, rendered.state];
  return { router, place };
}

test('the user’s activity on the page is reported to the phone', async () => {
  await open('/threads');
  const contexts = () => shell.calls.filter(([name]) => name === 'Screen.blackContext').map(([, context]) => context);
  // Before any scrolling the age is -1. The match also requires that there is just one report so
  // far.
  await expect.poll(contexts).toMatchObject([{ scrolledAgo: -1, busy: false }]);
  const box = document.body.appendChild(document.createElement('input'));
  const scroll = () => box.dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
  box.focus();
  scroll();
  // Two wheel events 900 ms apart add a single report. The one at 1,000 ms, below, is reported
  // again.
  now = 1_000_900;
  scroll();
  await expect.poll(contexts).toHaveLength(2);
  expect(contexts()[1]).toMatchObject({ scrolledAgo: 0, busy: true });
  // The box keeps the focus, but a checkbox takes no text, so the user no longer counts as busy.
  box.type = 'checkbox';
  now = 1_001_000;
  scroll();
  await expect.poll(() => contexts()[2]).toMatchObject({ scrolledAgo: 0, busy: false });
});

const micPosts = () => sent.filter((request) => request.includes('/mic/'));

test('a microphone request is answered only for a paired server', async () => {
  const { router, place } = await open('/threads');
  const tap = (route: string) => shell.fire('BackgroundNotify', 'open', { route });

  // Boat is paired though not current: its address stays in the route, and the answer goes there
  // with boat's own token.
  tap(`/new?listen=1&ask=7&server=${boat}`);
  await expect
    .poll(place)
    .toEqual([`/new?server=${encodeURIComponent(boat)}`, { start: { kind: 'assist', at: 1_000_000 }, micAsk: '7' }]);
  await expect.poll(micPosts).toEqual([`POST ${boat}/mic/answer boat-token {"id":"7"}`]);

  // The unknown server is dropped from the route together with its request. Listening still
  // starts, and the count of posts below shows that nobody was answered.
  tap('/new?listen=1&ask=8&server=https://evil.test');
  await expect.poll(place).toEqual(['/new', { start: { kind: 'assist', at: 1_000_000 } }]);
  tap('/t/a%2Fb?listen=1&at=9');
  await expect.poll(place).toEqual(['/t/a%2Fb', { start: { kind: 'assist', at: 1_000_000 } }]);
  // Without `listen=1` the route is kept whole, query included, and no listening starts.
  tap('/t/c?at=9');
  await expect.poll(place).toEqual(['/t/c?at=9', null]);
  expect(micPosts()).toHaveLength(1);
  // The open thread again adds nothing that Back would lead to.
  for (const at of [10, 11, 12]) tap(`/t/c?at=${at}`);
  await expect.poll(place).toEqual(['/t/c?at=12', null]);
  // One step back skips all the taps on thread c, since each replaced the entry before it.
  await router.navigate(-1);
  await expect.poll(place).toEqual([expect.stringMatching(/^\/t\/a%2Fb/), expect.anything()]);

  // The second stored pairing is boat. After its move, a notification that still names the old
  // address is answered at the new one, with the same token.
  const [, moved] = storedPairings();
  if (moved) await moveServer(moved, 'https://pier.test', () => followMove(boat, 'https://pier.test'));
  tap(`/new?listen=1&ask=9&server=${boat}`);
  await expect.poll(() => micPosts()[1]).toBe('POST https://pier.test/mic/answer boat-token {"id":"9"}');

  await unpair();
  // Once unpaired, even a request that names no server gets no answer, and the app goes to its
  // start page.
  tap('/new?listen=1&ask=10');
  await expect.poll(place).toEqual(['/', null]);
  expect(micPosts()).toHaveLength(2);
});

test('the assistant key continues the open thread, and a quick second press starts a new conversation', async () => {
  const { router, place } = await open('/t/a?at=3');
  const press = (launch = {}) => shell.fire('Assist', 'assist', { headset: true, ...launch });

  press();
  await expect.poll(place).toEqual(['/t/a?at=3', { start: { kind: 'assist', at: 1_000_000, eyesFree: false } }]);
  // Exactly 20 seconds after the first press, which still counts as a quick second one.
  now = 1_020_000;
  press();
  await expect.poll(place).toEqual(['/new', { start: { kind: 'assist', at: 1_020_000, eyesFree: false } }]);
  await router.navigate(-1);
  await expect.poll(() => place()?.[0]).toBe('/t/a?at=3');
  // Only five seconds after the last press, yet the thread is continued: that press began a new
  // conversation, so there is nothing left to repeat.
  now = 1_025_000;
  press();
  await expect.poll(place).toEqual(['/t/a?at=3', { start: { kind: 'assist', at: 1_025_000, eyesFree: false } }]);

  await unpair();
  // An unpaired app has nothing to listen with: a press in the dark just turns the screen off
  // again, and the place keeps its earlier state.
  press({ dark: true });
  await expect.poll(() => shell.calls).toContainEqual(['Screen.off', { delay: 0 }]);
  await expect.poll(place).toEqual(['/t/a?at=3', { start: { kind: 'assist', at: 1_025_000, eyesFree: false } }]);
});

/**
 * One box gets typed in and the other keeps its initial text, to tell apart what is worth saving
 * when the sheet closes.
 */
function RenameForm() {
  const [name, setName] = useState('Tides');
  const [isOpen, setOpen] = useState(true);
  const box = { value: name, onChange: ({ target }: { target: { value: string } }) => setName(target.value) };
  return (
    isOpen && (
      <Sheet label="Rename" onClose={() => setOpen(false)}>
        <input aria-label="Name" {...box} />
        <textarea aria-label="Untouched" defaultValue="As it was" />
      </Sheet>
    )
  );
}

test('the assistant key closes the sheet over the thread, and keeps what was typed there beside its box', async () => {
  const { place } = await open('/t/a');
  await render(<RenameForm />);
  // Text that a box started with does not hold up a reload; only typing does.
  expect(canReloadUnasked()).toBe(true);
  await page.getByRole('textbox', { name: 'Name' }).fill('High tides');
  expect(canReloadUnasked()).toBe(false);
  now = 1_100_000;
  shell.fire('Assist', 'assist', { headset: true });
  await expect.poll(place).toEqual(['/t/a', { start: { kind: 'assist', at: 1_100_000, eyesFree: false } }]);
  expect(page.getByRole('dialog').query()).toBeNull();
  // Just the edited text waits at the thread; the untouched box adds nothing.
  expect(
    waitingStore('a')
      .get()
      .map(({ text }) => text),
  ).toEqual(['High tides']);
});

test('no reload interrupts whoever writes or listens', async () => {
  await open('/t/a', <textarea aria-label="Message" />);
  const box = page.getByRole('textbox');
  await box.fill('Half a sentence');
  // Unsent text blocks a reload however long ago it was typed, here a minute.
  now += 60_000;
  expect(canReloadUnasked()).toBe(false);
  await box.fill('');
  // The box is empty again, but the typing was a moment ago. Four seconds later the user counts as
  // done.
  expect(canReloadUnasked()).toBe(false);
  now += 4_000;
  expect(canReloadUnasked()).toBe(true);
  const stop = followByEar();
  expect(canReloadUnasked()).toBe(false);
  stop();
  navigator.mediaSession.playbackState = 'playing';
  expect(canReloadUnasked()).toBe(false);
  // The media session belongs to the page, so it would block reloads in later tests too.
  navigator.mediaSession.playbackState = 'none';
});

test('the hands-free key answers what is being read, else the open thread', async () => {
  const { router, place } = await open('/threads');
  const press = (at: number) => shell.fire('Screen', 'handsFree', { at });
  // No thread is open and the press is long past by the clock, so it is not kept for later: the
  // request that the last thread gets below carries the time of the second press.
  press(1);
  await expect.poll(place).toEqual(['/threads', null]);
  // Pressed as the app starts, it waits for the last thread to open.
  press(now);
  await router.navigate('/t/last');
  await expect.poll(place).toEqual(['/t/last', { start: { kind: 'assist', at: now, eyesFree: true } }]);
  askSpoken = async () => 'b';
  press(2);
  await expect.poll(place).toEqual(['/t/b', { start: { kind: 'assist', at: 2, eyesFree: true } }]);
  // If the question about the spoken thread fails, the open thread is used, as if nothing were
  // being read.
  askSpoken = () => Promise.reject(new Error('No code'));
  press(3);
  await expect.poll(place).toEqual(['/t/b', { start: { kind: 'assist', at: 3, eyesFree: true } }]);
  // Listening again in the open thread adds no step for Back.
  expect(router.state.historyAction).toBe('REPLACE');
  // A background agent's page has no microphone.
  await router.navigate('/t/b/agents/x');
  await expect.poll(() => place()?.[0]).toBe('/t/b/agents/x');
  press(4);
  await expect.poll(place).toEqual(['/t/b', { start: { kind: 'assist', at: 4, eyesFree: true } }]);
  // The words are for the thread that the user has opened while the server was asked.
  let answer = (_: string) => {};
  askSpoken = () => new Promise((resolve) => (answer = resolve));
  press(5);
  // The thread changes while the answer is still awaited. The request then joins the new
  // location's state, next to its title, and leaves the query alone.
  await router.navigate('/t/ben?at=5', { state: { title: 'Ben' } });
  answer('');
  await expect.poll(place).toEqual(['/t/ben?at=5', { title: 'Ben', start: { kind: 'assist', at: 5, eyesFree: true } }]);
});

test('while the user is asked about notifications, the notifier learns its server already', async () => {
  await open('/threads');
  const called = () => shell.calls.map(([name]) => name);
  // The permission question is still open here, and the server's address has been handed over all
  // the same. Asking for quiet access and becoming active wait for the answer.
  await expect.poll(() => shell.calls).toContainEqual(['BackgroundNotify.sync', { base: home }]);
  expect(called()).not.toContain('Speech.askQuietAccess');
  expect(isNotifierActive()).toBe(false);
  allowNotifications();
  await expect.poll(called).toContain('Speech.askQuietAccess');
  expect(isNotifierActive()).toBe(true);
});

test('what the phone hands over twice is shared once', async () => {
  const { place } = await open('/threads');
  const share = (text: string) => shell.fire('ShareIn', 'share', { text, files: [{ path: '/cache/a.png' }] });
  for (const text of ['Low water', 'Low water', 'High water']) share(text);
  await expect.poll(() => place()?.[0]).toBe('/share');
  // The same file comes with all three shares, so it is the differing text that makes the last one
  // count as new.
  expect(waitingShares.get().map(({ text }) => text)).toEqual(['Low water', 'High water']);
  waitingShares.set([]);
});

function Start() {
  useFirstContentShown(true);
  // The pairing and welcome pages are where an unpaired user has to be, so the redirect is
  // switched off there.
  const redirect = useRedirect(!['/pairing', '/welcome'].includes(useLocation().pathname));
  return redirect ? <Redirect to={redirect} /> : null;
}

test('what was shared with an unpaired app opens once it is paired, without a restart', async () => {
  await unpair();
  const { place, router } = await open('/welcome', <Start />);
  shell.fire('ShareIn', 'share', { text: 'Low water', files: [] });
  await expect.poll(() => place()?.[0]).toBe('/pairing');
  await makeCurrent(pairing('home-token', home));
  // No pairing page is mounted, so the test itself makes the move to the start page. From there
  // the waiting share takes over.
  await router.navigate('/', { replace: true });
  await expect.poll(() => place()?.[0]).toBe('/share');
  expect(waitingShares.get()).toHaveLength(1);
  waitingShares.set([]);
});

test('the build is reported once to each server', async () => {
  const reports = () => sent.filter((request) => request.includes('/device/app'));
  // The earlier tests have already reported with the usual token.
  await makeCurrent(pairing('new-home-token', home));
  await reportBuild();
  await reportBuild();
  expect(reports()).toHaveLength(1);
  // The shell's version joins version and build from `App.getInfo`, 2.1 and 77, and the kind is
  // what the fake screen reports.
  expect(reports()[0]).toMatch(
    /home-token \{"build":"\d+","sha":"\w{7}","platform":"android","shell":"2\.1 \(77\)","kind":"tablet"\}$/,
  );
  expect(sent.at(-1)).toContain('GET https://home.test/device/rules');
  // Reports are remembered per server, so the newly current one gets its own.
  await switchPairing(boat);
  await reportBuild();
  expect(reports()[1]).toContain('boat-token');
});
