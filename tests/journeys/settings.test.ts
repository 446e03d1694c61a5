import type { Locator } from 'playwright';
import { expect, test } from 'vitest';
import type { StandIn, StandInOptions } from '../server/StandIn';
import { sampleServer } from '../server/samples';
import type { Subject } from '../server/subject';
import { bridges } from '../server/subjects/bridges/bridges';
import { newChat } from '../server/subjects/conversation/newChat';
import { personas } from '../server/subjects/serverAdmin/personas';
import { language } from '../server/subjects/settings/language';
import { personal } from '../server/subjects/settings/personal';
import { watchAccounts } from '../server/subjects/settings/watchAccounts';
import { speech } from '../server/subjects/speech/speech';
import { voices } from '../server/subjects/speech/voices';
import { go, openApp, openPaired, type Page, pairingPath, ready, startForTest, startServer } from './driver';
import { fakePhoneSettings } from './fakePhoneSettings';

/**
 * Language, voices and personal data are filled before the server is handed over, so a page opened
 * on it finds them on its first load. A subject without samples is skipped by the optional call.
 */
async function startWithSettings(options?: StandInOptions): Promise<StandIn> {
  const server = await startServer([], options);
  language.samples?.(server.state(language), server);
  voices.samples?.(server.state(voices), server);
  personal.samples?.(server.state(personal), server);
  return server;
}

/**
 * An init script runs only in documents loaded after it is registered. It is therefore added
 * between pairing and go(), and the settings page at path finds the fake phone in place from its
 * first script on.
 */
async function openOnPhone(server: StandIn, path: string): Promise<Page> {
  const page = await openPaired(server);
  await page.addInitScript(fakePhoneSettings);
  await go(page, path);
  return page;
}

/**
 * Cuts the origin off the address but keeps query and hash, so a redirect can be compared whole,
 * as in “/settings/speech#speech-default”. The port, which may differ from run to run, drops out
 * with the origin.
 */
const placeOf = (page: Page) => page.url().replace(new URL(page.url()).origin, '');
const titles = (page: Page) => page.locator('main h2').allTextContents();
/**
 * The exact match matters because some names begin like others: without it “Add” would also match
 * “Add preset”.
 */
const key = (within: Page | Locator, name: string) => within.getByRole('button', { name, exact: true });
const posted = (server: StandIn, path: string) => server.seen(path, 'POST').map(({ body }) => body);

test('links lead to their section, and a search finds sections of any group', async () => {
  const server = await startWithSettings();
  server.state(speech).defaultIsSet = false;
  const page = await openPaired(server, '/settings/speech');
  // Waiting for a neighbouring section proves that the page has rendered. Without it the count of
  // 0 below could just mean that nothing had loaded yet.
  await page.locator('#thinking').waitFor();
  expect(await page.locator('#speech-default').count()).toBe(0);

  // The link names a section but not its group. The page has to find the group, move to
  // “/settings/speech” with the hash kept, and show a section that was absent when the group was
  // opened directly.
  await go(page, '/settings#speech-default');
  await page.locator('#voice').waitFor();
  expect(placeOf(page)).toBe('/settings/speech#speech-default');
  // A top edge under 100 pixels means that the page has scrolled to the section. While the element
  // is missing the box is undefined, the comparison fails, and the poll tries again.
  await expect.poll(async () => (await page.locator('#speech-default').boundingBox())?.y).toBeLessThan(100);

  await go(page, '/settings#storage');
  await page.getByRole('link', { name: 'About Mivora' }).waitFor();
  expect(placeOf(page)).toBe('/settings#storage');

  // An unknown group must still offer the search. Typing there leaves the bad path for
  // “/settings?q=…”, with the space written as a plus, and so the results survive the reload that
  // follows.
  await go(page, '/settings/foo');
  await page.getByRole('searchbox').pressSequentially('size text');
  await expect.poll(() => placeOf(page)).toBe('/settings?q=size+text');
  await page.reload();
  await expect.poll(() => titles(page)).toEqual(['Text size', 'Advanced']);
  // The spaces around the words must not count: the message quotes the text without them.
  await page.getByRole('searchbox').fill(' mail accounts ');
  await page.getByText('No setting matches “mail accounts”.').waitFor();
});

/** The words of the headings and controls on a settings page, each with its section. Runs in the page. */
function readLabels(): { section: string; label: string }[] {
  // The function is sent to the page as source text, so it can use only what it declares itself
  // and the browser's globals, nothing from this module.
  const named = document.querySelectorAll<HTMLElement>(
    '.settings-page :is(h2, h3, h4, legend, button, a, input, select)',
  );
  return [...named].flatMap((element) => {
    const section = element.closest('.settings-block[id], .ui-row[id]')?.id;
    // A form control has no inner text that names it, so its first label element is read instead.
    // Headings and links have no labels property and fall back to their own text.
    const { labels } = element as HTMLInputElement;
    // biome-ignore lint/performance/useDomNodeTextContent: the label ends where its hint begins a new line
    const [label = ''] = (labels?.[0] ?? element).innerText.trim().split(/\n| · /);
    // Digits and punctuation become spaces, as they would not be typed in a search: “5. Quiet”
    // turns into “ Quiet” and is trimmed to “Quiet”. A label of digits alone ends up empty and is
    // dropped below.
    const words = label.replace(/[^\p{L}’'-]+/gu, ' ').trim();
    return section && words ? [{ section, label: words }] : [];
  });
}

/** Types each label into the search box, and returns those that don't find their section. Runs in the page. */
async function searchFor(shown: ReturnType<typeof readLabels>): Promise<string[]> {
  const box = document.querySelector<HTMLInputElement>('input[type=search]');
  // The setter is taken from the prototype because a framework may have put its own value property
  // on the element. Writing past it lets the input event that follows count as a real change.
  const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set;
  const type = (text: string) => {
    setValue?.call(box, text);
    box?.dispatchEvent(new Event('input', { bubbles: true }));
  };
  const until = async (isSo: () => boolean) => {
    // At most 100 waits of 10 ms, so about a second for one condition. The test after the loop
    // also catches a condition that came true during the last wait.
    for (let tries = 0; tries < 100 && !isSo(); tries += 1) await new Promise((done) => setTimeout(done, 10));
    return isSo();
  };
  const missed: string[] = [];
  for (const { section, label } of shown) {
    const isThere = () => document.getElementById(section) !== null;
    // If the label before this one led to the same section, it is still on the page and would pass
    // as a find. A search that matches nothing clears it first.
    if (isThere()) type('no such setting');
    await until(() => !isThere());
    type(label);
    if (!(await until(isThere))) missed.push(`${section}: ${label}`);
  }
  return missed;
}

test('“Find a setting” finds every label that the settings show', async () => {
  // The fake phone is needed here so that the settings which exist only on a phone are read as
  // well. Port 0 lets the system pick a free port.
  const page = await openOnPhone(await startForTest(sampleServer({ port: 0 })), '/settings');
  // Switched on before any label is read, so that what it reveals is part of the walk through the
  // groups.
  await page.getByRole('switch', { name: 'Advanced' }).check();
  const shown: ReturnType<typeof readLabels> = [];
  for (const group of ['', 'device', 'display', 'speech', 'music', 'notifications', 'chats', 'coding']) {
    await go(page, `/settings/${group}`);
    await page.locator('.settings-block').first().waitFor();
    // The first block can appear while others still load. Reading waits until no loading mark is
    // left, or the labels of slow sections would be missed without notice.
    await expect.poll(() => page.locator('.settings-page .load-state').count()).toBe(0);
    shown.push(...(await page.evaluate(readLabels)));
  }
  await go(page, '/settings');
  await page.getByRole('searchbox').waitFor();
  // Guards against an empty success: if the selectors stopped matching, there would be nothing to
  // search for and the list of misses would be empty too.
  expect(shown.length).toBeGreaterThan(150);
  // By label, so that the section of one is rarely still there from the one before.
  const labels = new Map(shown.map((one) => [`${one.label}: ${one.section}`, one]));
  // The map drops repeats of one label within one section, while the same label in two sections
  // stays as two entries and each section has to be found.
  const sorted = [...labels].sort(([a], [b]) => a.localeCompare(b)).map(([, one]) => one);
  expect(await page.evaluate(searchFor, sorted)).toEqual([]);
});

test('an unpaired device can open its settings, and asks for no devices', async () => {
  const page = await openApp('/settings');
  const paths: string[] = [];
  // The listener starts before the navigation, so the requests of the page under test are recorded
  // from the first one.
  page.on('request', (request) => paths.push(new URL(request.url()).pathname));
  await go(page, '/settings/device');
  await page.getByRole('textbox', { name: 'Server address' }).waitFor();
  expect(await page.locator('#this-device').getByRole('link').getAttribute('href')).toBe('/pairing');
  // Seeing the language request first shows that the page has begun to ask for data. Only then
  // does the absence of “/devices” say something.
  await expect.poll(() => paths).toContain('/settings/language');
  expect(paths).not.toContain('/devices');

  await go(page, '/settings/music');
  await page.getByText('There is nothing to set here on this device.').waitFor();
  await go(page, '/settings?q=louder');
  await page.getByText('No setting matches “louder”.').waitFor();
});

/** Pairs with Boathouse and then with a second server, which becomes the current one. */
async function openWithTwoServers() {
  // The order of pairing decides the roles: Boathouse comes first, and pairing with the second
  // server makes that one current. The tests know the second by the name “Workbench”, which it has
  // without any options.
  const other = await startWithSettings({ name: 'Boathouse', code: 'BOAT5678' });
  const home = await startWithSettings();
  const page = await openPaired(other);
  await go(page, pairingPath(home));
  await key(page, 'Pair').click();
  // The app returns to its root once the pairing is done. Leaving earlier could break it off.
  await page.waitForURL('**/');
  return { other, home, page };
}

/**
 * Keeps the page order of just these three headings, so a test can tell which sections stand above
 * the chooser, “Settings of”, and which below.
 */
const voiceAndLanguage = async (page: Page) =>
  (await titles(page)).filter((title) => /^(Voice|Settings of|Language)$/.test(title));

test('the language of the current server becomes the app’s, and its setting stays where a search has found it', async () => {
  const page = await openPaired(await startWithSettings(), '/settings/speech');
  // With a single server there is no chooser heading, and Language comes before Voice. The test
  // after this one shows the other order for two servers.
  await expect.poll(() => voiceAndLanguage(page)).toEqual(['Language', 'Voice']);
  // The search word is English and stays in the address while the app turns German. The section,
  // now headed “Sprache”, must remain in the results although its title no longer contains the
  // word.
  await go(page, '/settings?q=language');
  await page.getByRole('combobox', { name: 'Language' }).selectOption('de');
  await page.getByRole('heading', { name: 'Sprache', exact: true }).waitFor();
});

/**
 * Lists the paths in the order they arrived. The word boundary lets “/speech/balance” and
 * “/presets/remove” through, while posts to other areas, such as “/storage”, are left out.
 */
const settingsPosted = (server: StandIn) =>
  server.requests
    .filter(({ method, path }) => method === 'POST' && /^\/(settings|speech|presets)\b/.test(path))
    .map(({ path }) => path);

test('below the chooser every change reaches the chosen server, above it the current one', async () => {
  const { other, home, page } = await openWithTwoServers();
  Object.assign(home.state(language), { language: 'sv', locale: 'sv-SE' });
  await go(page, '/settings/speech');
  await expect.poll(() => voiceAndLanguage(page)).toEqual(['Voice', 'Settings of', 'Language']);
  // The app has its language from the first server, until the user chooses one for the current one.
  expect(await page.locator('#language option:checked').textContent()).toBe('Swedish · svenska');
  // Choosing Swedish renames the control itself, so the next step looks for “Språk”. Going back to
  // English lets the rest of the test use English names.
  await page.getByRole('combobox', { name: 'Language' }).selectOption('sv');
  await page.getByRole('combobox', { name: 'Språk' }).selectOption('en');
  await page.getByRole('heading', { name: 'Language', exact: true }).waitFor();

  await key(page, 'Boathouse').click();
  await page.getByRole('button', { name: 'Boathouse', pressed: true }).waitFor();
  // Emptied after the language changes above, which rightly went to the current server. From here
  // on any post in its log was caused by a later step.
  home.requests = [];
  await page.getByRole('combobox', { name: 'Language' }).selectOption('de');
  await page.getByRole('radio', { name: '5. Quiet' }).check();
  await page.locator('#thinking').getByRole('switch').click();
  await expect.poll(() => [other.state(language).locale, other.state(speech).defaultLevel]).toEqual(['de-DE', 'quiet']);
  // Boathouse now has German, but it is only the chosen server. The app takes its language from
  // the current one and stays English.
  expect(await page.locator('html').getAttribute('lang')).toBe('en');

  await go(page, '/settings/music');
  await page.locator('#balance').getByRole('slider').press('ArrowLeft');
  // The posts may arrive in any order, hence the sort. As “/settings” and “/speech” sort last
  // among the paths that are let through, the slice drops anything that sorts before these four.
  await expect
    .poll(() => settingsPosted(other).sort().slice(-4))
    .toEqual(['/settings/language', '/speech/balance', '/speech/default', '/speech/thinking']);
  expect(settingsPosted(home)).toEqual([]);
  // Personal settings belong to the current server even while Boathouse is chosen, and so do the
  // read receipts below.
  await page.getByRole('switch', { name: 'Draw music from my chart' }).click();
  await expect.poll(() => settingsPosted(home)).toEqual(['/settings/personal']);
  await go(page, '/settings/chats');
  await page.getByRole('switch', { name: 'Mark chats read when opened' }).click();
  await expect.poll(() => settingsPosted(home)).toEqual(['/settings/personal', '/settings/read-receipts']);
  expect(other.seen('/settings/read-receipts', 'POST')).toEqual([]);

  await go(page, '/settings?q=language');
  await page.getByText('Settings of: Boathouse').waitFor();

  // The choice holds for all tabs.
  await go(page, '/settings/speech');
  await page.getByRole('button', { name: 'Boathouse', pressed: true }).waitFor();
  const otherTab = await page.context().newPage();
  // The manifest has the same origin, and so the same localStorage, but does not run the app. A
  // storage event reaches only the other tabs, which is why the key is removed here and not in the
  // page being watched.
  await otherTab.goto(new URL('/manifest.webmanifest', page.url()).href);
  await otherTab.evaluate(() => localStorage.removeItem('mivora.chat.settingsServer'));
  await page.getByRole('button', { name: 'Boathouse', pressed: false }).waitFor();
});

test('when another tab switches servers, the open settings, and what they lead to, stay with theirs', async () => {
  const [first, second] = [await startWithSettings({ name: 'Boathouse', code: 'BOAT5678' }), await startWithSettings()];
  first.state(newChat).presets = [{ name: 'Moorings' }];
  const speechPage = await openPaired(first, '/settings/speech');
  const [codingPage, tab] = [await speechPage.context().newPage(), await speechPage.context().newPage()];
  await go(codingPage, '/settings/coding');
  const [thinking, presets] = [speechPage.locator('#thinking').getByRole('switch'), codingPage.locator('#presets')];
  // Both pages must have loaded from the first server before the third tab switches to another.
  // Otherwise they might start out on the new one and the test would prove nothing.
  for (const shown of [thinking, presets]) await shown.waitFor();
  await go(tab, pairingPath(second));
  await key(tab, 'Pair').click();
  await tab.waitForURL('**/');

  // Nobody picked Boathouse here. The open page names it by itself, because its settings no longer
  // belong to the current server.
  await speechPage.getByText('Settings of: Boathouse').waitFor();
  await thinking.click();
  await expect.poll(() => settingsPosted(first)).toEqual(['/speech/thinking']);
  expect(settingsPosted(second)).toEqual([]);
  await presets.getByRole('link').click();
  // Only the first server has a preset called “Moorings”, so seeing it proves that the link led to
  // that server's list.
  await codingPage.getByText('Moorings').waitFor();
  // Either can be chosen, also the one that is the current one elsewhere.
  for (const name of ['Workbench', 'Boathouse']) {
    await key(speechPage, name).click();
    await speechPage.getByRole('button', { name, pressed: true }).waitFor();
  }
});

test('bridges and personas are offered, and open, for the chosen server that has them', async () => {
  const { other, page } = await openWithTwoServers();
  const subjects: Subject[] = [newChat, bridges, personas];
  // Only Boathouse gets these samples. The rows must therefore appear when it is chosen and go
  // when Workbench is.
  for (const subject of subjects) subject.samples?.(other.state(subject), other);
  const row = (name: string) => page.getByRole('main').getByRole('link', { name, exact: true });
  await go(page, '/settings/chats');
  await key(page, 'Boathouse').click();
  await row('Messaging bridges').click();
  await page.getByText('Settings of: Boathouse').waitFor();
  await page.getByText('WhatsApp').first().waitFor();
  await page.goBack();
  await row('Personas').click();
  await page.locator('[data-persona=accountant]').waitFor();
  await page.goBack();
  await row('Personas').waitFor();
  await key(page, 'Workbench').click();
  await row('Personas').waitFor({ state: 'detached' });
  expect(await row('Messaging bridges').count()).toBe(0);
});

test('a rename ends at the server where it began, whatever is chosen or opened meanwhile', async () => {
  const { other, home, page } = await openWithTwoServers();
  // Both servers hold a preset “a”. A rename that strayed would alter the other list, and the last
  // check would show it.
  for (const server of [other, home]) server.state(newChat).presets = [{ name: 'a' }];
  await page.evaluate((base) => localStorage.setItem('mivora.chat.settingsServer', base), other.base);
  await go(page, '/settings/presets');
  await page.getByText('Settings of: Boathouse').waitFor();
  await key(page, 'Edit').click();
  await page.getByLabel('Name', { exact: true }).fill('b');
  const release = other.hold('POST /presets');
  await key(page, 'Save').click();
  // The save must have reached Boathouse before the choice is taken away. Without this wait the
  // switch could come first, and the test would cover a different case.
  await expect.poll(() => posted(other, '/presets').length).toBe(1);

  const otherTab = await page.context().newPage();
  await otherTab.goto(new URL('/manifest.webmanifest', page.url()).href);
  await otherTab.evaluate(() => localStorage.removeItem('mivora.chat.settingsServer'));
  await page.getByRole('link', { name: 'Back' }).click();
  await page.getByTestId('preset-form').waitFor({ state: 'detached' });
  release();
  // A rename saves “b” and removes “a”. A list of “b” alone shows that the second half also ran at
  // Boathouse, although the form was gone by then.
  await expect.poll(() => other.state(newChat).presets.map(({ name }) => name)).toEqual(['b']);
  expect([home.state(newChat).presets, settingsPosted(home)]).toEqual([[{ name: 'a' }], []]);
});

test('a switch keeps what the server saved, although the answer was lost', async () => {
  const server = await startWithSettings();
  const page = await openPaired(server, '/settings/speech');
  const thinking = page.locator('#thinking').getByRole('switch');
  const before = await thinking.isChecked();
  server.faults.push({ path: '/speech/thinking', method: 'POST', times: 1, do: 'cut' });
  await thinking.click();
  // No method is given, so the count is not narrowed to posts. It makes the checks wait until the
  // page has asked again after the answer that was cut off.
  await expect.poll(() => server.seen('/speech/thinking').length).toBe(3);
  await expect.poll(() => thinking.getAttribute('aria-disabled')).toBeNull();
  // The switch stands at the new value and no alert is shown: a lost answer is not taken for a
  // refusal.
  expect([await thinking.isChecked(), await page.getByRole('alert').count()]).toEqual([!before, 0]);
});

test('another server’s balance is never shown as the current one’s, and what is typed above them stays', async () => {
  const { other, home, page } = await openWithTwoServers();
  other.answers['GET /speech/balance'] = { balance: 40 };
  await go(page, '/settings/music');
  const slider = page.locator('#balance').getByRole('slider');
  await key(page, 'Boathouse').click();
  // The slider runs opposite to the server's number, so a balance of 40 shows as -40.
  await expect.poll(() => slider.inputValue()).toBe('-40');

  // With this answer held, the current server's balance stays unknown while the checks run. A
  // slider that kept the old value would be caught.
  home.hold('/speech/balance');
  await page.getByPlaceholder('Set (hidden)').fill('new secret');
  await page.locator('.settings-chooser').getByRole('button', { pressed: false }).click();
  await page.getByRole('button', { name: 'Workbench', pressed: true }).waitFor();
  expect(await page.getByPlaceholder('Set (hidden)').inputValue()).toBe('new secret');
  // evaluateAll does not wait for a match: with no slider on the page it gives an empty list,
  // which passes. Hiding the slider and showing another value are both allowed, but not -40.
  expect(await slider.evaluateAll((all) => all.map((one) => one.getAttribute('value')))).not.toContain('-40');
});

test('settings that the chosen server did not send whole can be asked for again', async () => {
  const { other, page } = await openWithTwoServers();
  await page.evaluate((base) => localStorage.setItem('mivora.chat.settingsServer', base), other.base);
  // The fault strikes once, so the request that Retry sends gets a whole answer.
  other.faults.push({ path: '/settings/language', times: 1, do: 'cut' });
  await go(page, '/settings/speech');
  await key(page.locator('#server-chooser'), 'Retry').click();
  await page.locator('#language').waitFor();
  await key(page, 'Retry').waitFor({ state: 'detached' });
});

test('typed text outlasts a visit to another group, but not the page', async () => {
  const page = await openPaired(await startWithSettings(), '/settings');
  await page.getByRole('link', { name: /^Media/ }).click();
  await page.getByLabel('Town').fill('Penryn');
  await page.goBack();
  await page.getByRole('link', { name: /^Media/ }).click();
  // Going back and forth stays within one document, so the text is still there. The reload below
  // starts a new document and must bring the server's value instead.
  expect(await page.getByLabel('Town').inputValue()).toBe('Penryn');
  // Another device may save a newer one until the next visit.
  await page.reload();
  expect(await page.getByLabel('Town').inputValue()).not.toBe('Penryn');
});

test('a remote control moves a slider step by step, although each step is saved', async () => {
  const server = await startWithSettings();
  const page = await openOnPhone(server, '/settings/music');
  const slider = page.locator('#music-bed').getByRole('slider').first();
  const start = Number(await slider.inputValue());
  // Focused once, before the loop. If a save made the slider lose its focus, the second key press
  // would miss it and the value would be one step short.
  await slider.focus();
  for (const saves of [1, 2]) {
    await page.keyboard.press('ArrowLeft');
    await expect.poll(() => posted(server, '/speech/music-bed').length).toBe(saves);
    await expect.poll(() => slider.isEnabled()).toBe(true);
  }
  // Each press is one step of 1, so two presses from 10 would give 8.
  expect(Number(await slider.inputValue())).toBe(start - 2);
});

test('removing the chosen server, once confirmed, resets the choice, and unpairing says how to revoke the token', async () => {
  const { other, page } = await openWithTwoServers();
  // The first press only asks for confirmation and the second, on a button of the same name,
  // carries it out. The question must be showing and the button ready in between, or the second
  // press could be lost.
  const pressTwice = async (name: string) => {
    await key(page, name).click();
    await page.getByText(/^End the pairing with/).waitFor();
    await ready(key(page, name));
    await key(page, name).click();
  };
  await page.evaluate((base) => localStorage.setItem('mivora.chat.settingsServer', base), other.base);
  await go(page, '/settings/device');
  await pressTwice('Remove');
  await page.getByRole('status').filter({ hasText: 'Boathouse' }).waitFor();
  // A choice left behind would name a server that this device is no longer paired with.
  expect(await page.evaluate(() => localStorage.getItem('mivora.chat.settingsServer'))).toBeNull();

  await pressTwice('Unpair');
  await page.getByRole('status').filter({ hasText: 'mivora devices --revoke' }).waitFor();
  await page.locator('#server-address').waitFor();
});

test('the phone’s notices can be switched off for another server', async () => {
  const { page } = await openWithTwoServers();
  await page.addInitScript(fakePhoneSettings);
  await go(page, '/settings/notifications');
  const notices = page.getByRole('switch', { name: 'Boathouse' });
  await notices.uncheck();
  // The pattern needs a quote right after the bracket, so an empty list of servers does not match.
  await expect.poll(() => page.evaluate(() => sessionStorage.notifier)).toMatch(/"serversOff":\["/);
  await page.reload();
  expect(await notices.isChecked()).toBe(false);
});

test('of hasty choices the last one holds, and a refusal rolls back only its row', async () => {
  const server = await startWithSettings();
  const page = await openPaired(server, '/settings');
  await page.getByRole('switch', { name: 'Advanced' }).check();
  const clips = page.getByRole('combobox', { name: 'Spoken replies’ audio' });
  const answer = server.hold('POST /storage');
  // “For ever” is sent at once and held. “7 days” is overtaken while waiting, and “30 days
  // (default)” goes out after the answer, so the server gets null and then “default”, never 7.
  for (const label of ['For ever', '7 days', '30 days (default)']) await clips.selectOption({ label });
  answer();
  await expect.poll(() => posted(server, '/storage').map(({ days }) => days)).toEqual([null, 'default']);

  server.role = 'member';
  const log = page.getByRole('combobox', { name: 'Music log' });
  await log.selectOption('14');
  await page.getByRole('alert').filter({ hasText: 'only an admin' }).waitFor();
  // The refused log goes from 14 back to 90, while the clips keep the 30 that was saved before the
  // role changed.
  expect([await clips.inputValue(), await log.inputValue()]).toEqual(['30', '90']);
});

test('about you: clearing sends null, secrets stay hidden, and the sign-in window opens on the tap', async () => {
  const server = await startWithSettings();
  const page = await openPaired(server, '/settings/music');
  const secret = page.getByPlaceholder('Set (hidden)');
  const form = page.locator('form', { has: secret });

  const release = server.hold('/accounts/spotify/start');
  // The wait for the new tab is set up together with the click. As the start request is still
  // held, the tab has to open on the tap itself and not on the answer.
  const [tab] = await Promise.all([
    page.context().waitForEvent('page'),
    key(page, 'Sign in to Spotify').first().click(),
  ]);
  release();
  await tab.waitForURL('**/consent');
  expect(await tab.evaluate(() => window.opener)).toBeNull();
  // Stands for the user coming back from the other window, which is when the page has to look at
  // the sign-in again.
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.getByText('Spotify: signed in as sam').waitFor();

  // Blanks alone are no new secret, so there is nothing to save. In the Client ID, which had a
  // value, the same blank means clearing and is sent as null.
  await secret.fill('  ');
  expect(await key(form, 'Save').isDisabled()).toBe(true);
  await form.getByLabel('Client ID').fill(' ');
  await key(form, 'Save').click();
  await page.getByRole('switch', { name: 'Personal' }).click();
  await expect
    .poll(() => posted(server, '/settings/personal').map(({ values }) => values))
    .toEqual([{ spotify_id: null }, { video_accounts: null }]);
  expect(await page.content()).not.toContain('sample-secret');
});

test('about you: of two groups that save at once, the late answer does not undo the other', async () => {
  const server = await startWithSettings();
  const page = await openPaired(server, '/settings/music');
  const town = page.getByLabel('Town');
  const chart = page.getByRole('switch', { name: 'Draw music from my chart' });
  await town.fill('Bergen');
  const answerFirst = server.hold('/settings/personal');
  await town.press('Enter');
  // The first save has to arrive before the second hold is made, so that each hold takes one
  // request and they can be released in reverse order.
  await expect.poll(() => posted(server, '/settings/personal').length).toBe(1);
  const answerSecond = server.hold('/settings/personal');
  await chart.click();
  await expect.poll(() => posted(server, '/settings/personal').length).toBe(2);

  answerSecond();
  await expect.poll(() => chart.isChecked()).toBe(true);
  answerFirst();
  // The field is read-only while its save runs. Once that ends, the older answer has been applied,
  // and the chart must still be on.
  await expect.poll(() => town.getAttribute('readonly')).toBeNull();
  expect([await town.inputValue(), await chart.isChecked()]).toEqual(['Bergen', true]);
});

test('a Trakt sign-in by pasted address is picked up after a reload, and can start again', async () => {
  const server = await startWithSettings();
  const state = server.state(watchAccounts);
  state.flow = 'pkce';
  const page = await openPaired(server, '/settings/music');
  const trakt = page.locator('#trakt');
  await key(trakt, 'Connect Trakt').click();
  await trakt.getByRole('textbox').waitFor();
  await page.reload();
  // This address carries no code, so the sign-in stays unconfirmed. The field being there after
  // the reload shows that the page picked up the sign-in under way.
  await trakt.getByRole('textbox').fill('http://127.0.0.1:8898/');
  await key(trakt, 'Finish').click();
  await trakt.getByText('Trakt hasn’t confirmed yet').waitFor();

  // The server forgets the sign-in. The next Finish has nothing to complete, and the page must
  // offer Connect again instead of staying stuck.
  state.pending = undefined;
  await key(trakt, 'Finish').click();
  await key(trakt, 'Connect Trakt').click();
  await trakt.getByRole('textbox').fill('http://127.0.0.1:8898/?code=1');
  await key(trakt, 'Finish').click();
  await trakt.getByText('Connected to Trakt as sam').waitFor();
});

test('on the phone a switch shows what really holds, also after a failure and on coming back', async () => {
  const server = await startWithSettings();
  const page = await openOnPhone(server, '/settings/notifications');
  const share = page.getByRole('switch', { name: 'Share my location in the background' });
  await share.click();
  // The phone's call now fails, so the attempt to switch sharing off has no effect and the switch
  // must go back to on. The code is passed as a string because fakeShell exists only in the page.
  await page.evaluate(`fakeShell.plugins.PhoneLocation.setShare = () => { throw new Error('busy'); }`);
  await share.click();
  await expect.poll(() => share.isChecked()).toBe(true);

  await page.evaluate(`fakeShell.plugins.PhoneLocation.setShare = () => ({ refused: 'background' })`);
  await share.click();
  const refusal = page.getByText('Background sharing needs Allow all the time');
  await refusal.waitFor();
  // Coming back to the app makes it read the phone's state again. That must neither turn the
  // switch off nor wipe the explanation of the refusal.
  await page.evaluate(() => document.dispatchEvent(new Event('resume')));
  await expect.poll(() => share.isChecked()).toBe(true);
  expect(await refusal.count()).toBe(1);

  server.faults.push({ path: '/map/history/settings', times: 1, do: 500 });
  const keep = page.getByRole('combobox', { name: 'Keep for' });
  await keep.selectOption('30');
  await page.getByRole('alert').filter({ hasText: 'reach your server' }).waitFor();
  expect(await keep.inputValue()).toBe('90');

  await key(page, 'Forget today').click();
  await key(page.getByRole('alertdialog'), 'Forget today').click();
  await page.getByText('Forgotten.').waitFor();
  // The Swedish locale writes a date as year-month-day with dashes, in local time. An ISO string
  // would be in UTC and could name another day around midnight.
  expect(posted(server, '/map/history/forget')).toEqual([{ day: new Date().toLocaleDateString('sv') }]);
});
