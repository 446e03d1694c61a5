import { expect, test } from 'vitest';
import type { StandIn } from '../server/StandIn';
import type { Subject } from '../server/subject';
import { bridges, sampleBridge } from '../server/subjects/bridges/bridges';
import { newChat } from '../server/subjects/conversation/newChat';
import { agents } from '../server/subjects/serverAdmin/agents';
import { models } from '../server/subjects/serverAdmin/models';
import { peopleAccess } from '../server/subjects/serverAdmin/peopleAccess';
import { prompts } from '../server/subjects/serverAdmin/prompts';
import { services } from '../server/subjects/serverAdmin/services';
import { watchAccounts } from '../server/subjects/settings/watchAccounts';
import { go, openApp, openPaired, ready, startServer } from './driver';

/**
 * Samples are filled in before the page opens, so its first load sees them. The press helper takes
 * a selector to narrow the search, which is needed when two buttons share a name: Playwright
 * refuses a click that matches more than one element.
 */
async function openWithSamples(path: string, ...subjects: Subject[]) {
  const server = await startServer();
  for (const subject of subjects) subject.samples?.(server.state(subject), server);
  const page = await openPaired(server, path);
  const press = (name: string, within = 'body') =>
    page.locator(within).getByRole('button', { name, exact: true }).click();
  return { server, page, press };
}

const posted = (server: StandIn, path: string) => server.seen(path, 'POST').map(({ body }) => body);

test('a preset is edited, renamed with its unknown fields, and deleted', async () => {
  const { server, page, press } = await openWithSamples('/');
  server.state(newChat).presets = [{ name: 'a', agent: 'grok', effort: 'high' }];
  await go(page, '/settings/presets');
  const name = page.getByLabel('Name', { exact: true });

  await press('Edit');
  // Browsers report key code 229 for keys that an input method is still handling. dispatchEvent
  // returns false when a handler cancels the event, so the page must swallow this Enter. The plain
  // Enter after it does save.
  const composing = { key: 'Enter', keyCode: 229, bubbles: true, cancelable: true };
  expect(await name.evaluate((box, init) => box.dispatchEvent(new KeyboardEvent('keydown', init)), composing)).toBe(
    false,
  );
  await name.press('Enter');
  await page.getByText('Saved a.').waitFor();
  // Saved under the same name, the preset must not be removed, since that would delete what was
  // just stored.
  expect(posted(server, '/presets/remove')).toEqual([]);

  await press('Edit');
  await name.fill(' b ');
  // The first try to save “b” fails. The old preset may be removed only after the new one is
  // stored, so there is still no removal at this point and nothing is lost.
  server.faults.push({ path: '/presets', times: 1, do: 500 });
  await press('Save');
  await page.getByRole('alert').filter({ hasText: 'a fault' }).waitFor();
  expect(posted(server, '/presets/remove')).toEqual([]);
  await press('Save');
  await page.locator('[data-preset=b]').waitFor();
  // For arrays toMatchObject also compares the length, so this shows that “a” is gone as well as
  // that agent and effort moved along to “b”.
  await expect.poll(() => server.state(newChat).presets).toMatchObject([{ name: 'b', agent: 'grok', effort: 'high' }]);

  // The list changes before the server has sent its own.
  server.hold('/presets');
  // The first press opens the question, and the second is aimed at the dialog because its button
  // has the same name.
  await press('Delete');
  await press('Delete', '[role=alertdialog]');
  await page.getByText('No presets yet.').waitFor();
});

test('a second new preset of the same name doesn’t replace the first', async () => {
  const { server, page, press } = await openWithSamples('/');
  server.state(newChat).presets = [];
  await go(page, '/settings/presets');
  const addReview = async () => {
    await press('Add preset');
    await page.getByLabel('Name', { exact: true }).fill('Review');
  };
  await addReview();
  await press('Save');
  await page.locator('[data-preset=Review]').waitFor();
  // The name is only typed this time. The warning has to come without pressing Save.
  await addReview();
  await page.getByText('That name is already used.').waitFor();
});

test('what is typed into a preset waits, over Escape, Back and a reload, until it is saved or given up', async () => {
  const { server, page, press } = await openWithSamples('/');
  server.state(newChat).presets = [{ name: 'a', agent: 'codex' }];
  await go(page, '/settings/presets');
  const instructions = page.getByLabel('AGENTS.md');
  // Gives “- rule 0” to “- rule 29”, so the text typed further down, “- rule 30”, cannot be
  // mistaken for a leftover of this draft.
  const lines = Array.from({ length: 30 }, (_, at) => `- rule ${at}`).join('\n');
  await press('Edit');
  await instructions.fill(lines);

  // Three ways to leave without deciding: closing the form, loading the document anew, and going
  // to another page and back. Each must bring back the list with its mark and, on Edit, the same
  // 30 lines.
  const leave = [
    () => page.keyboard.press('Escape'),
    () => page.reload(),
    async () => {
      await page.getByRole('link', { name: 'Back' }).click();
      await go(page, '/settings/presets');
    },
  ];
  for (const way of leave) {
    await way();
    await page.getByText('Not saved · Codex').waitFor();
    await press('Edit');
    expect(await instructions.inputValue()).toBe(lines);
  }
  // Cancel gives the draft up, unlike Escape above, so the next Edit starts from the saved preset,
  // which has no instructions.
  await press('Cancel');
  await press('Edit');
  expect(await instructions.inputValue()).toBe('');
  await instructions.fill(lines);
  await press('Save');
  await page.getByText('Saved a.').waitFor();
  expect(await page.getByText('Not saved').count()).toBe(0);
  expect(server.state(newChat).presets).toMatchObject([{ name: 'a', agents_md: lines }]);

  // Another device deletes the preset.
  await press('Edit');
  await instructions.fill('- rule 30');
  server.state(newChat).presets = [];
  await page.reload();
  // The preset that the draft belonged to no longer exists. The text is not thrown away but
  // offered as a new preset, with the old name filled in.
  await press('Add preset · Not saved');
  expect([await page.getByLabel('Name', { exact: true }).inputValue(), await instructions.inputValue()]).toEqual([
    'a',
    '- rule 30',
  ]);
});

test('a persona’s scope and the trusted models tell “none” from “the host’s”', async () => {
  const { server, page, press } = await openWithSamples('/settings/personas', newChat);
  const [accountant, trusted] = ['[data-persona=accountant]', '[data-testid=trusted-models]'];

  await press('Edit', accountant);
  // Claude was the one agent in this scope, so pressing it leaves an empty list. The page must
  // show that as “none” and not as no restriction.
  await press('Claude');
  await press('Save');
  await page.getByText('Agents: none (yours) · Projects: ledger (yours)').waitFor();
  await press('Edit', accountant);
  await press('Every agent');
  // A comma between blanks holds no project name, so the list is sent empty. The lone line break
  // below does the same for the models.
  await page.getByRole('textbox').fill(' , ');
  await press('Save');
  await press('Edit', trusted);
  await page.locator('textarea').fill('\n');
  await press('Save', trusted);
  await page.locator(trusted).getByText('none (yours)').waitFor();
  await press('Edit', trusted);
  await press("Use the host's");
  await page.getByText("opus* (this host's)").waitFor();

  // An empty list means that nothing is allowed, and null gives the decision back to the host. The
  // second entry checks only two agents, since “Every agent” may include more.
  expect(posted(server, '/personas/scope')).toEqual([
    { id: 'accountant', agents: [], projects: ['ledger'] },
    { id: 'accountant', agents: expect.arrayContaining(['claude', 'codex']), projects: [] },
    { trusted_models: [] },
    { trusted_models: null },
  ]);
});

test('a service’s server is chosen for all devices and for this one', async () => {
  const { server, page } = await openWithSamples('/settings/services-view', services);
  const music = page.locator('[data-service=music]');
  const [home, device] = [music.getByTestId('service-home-pick'), music.getByTestId('service-device-pick')];
  // The choice for this device is kept in the browser. The key is absent, so null, as long as the
  // device follows the home server.
  const overrides = () => page.evaluate(() => localStorage.getItem('mivora.chat.serviceOverrides'));

  await home.selectOption({ label: 'Boathouse' });
  await music.getByText('which this device isn’t paired with').waitFor();
  // This device isn't paired with Boathouse, so it could not reach the service there. Choosing a
  // server for this device alone settles that, and the note goes.
  await device.selectOption({ label: 'Workbench' });
  await page.getByTestId('service-note').waitFor({ state: 'detached' });
  expect(await overrides()).toContain(server.base);
  await device.selectOption({ label: 'As the home server says' });
  expect(await overrides()).toBeNull();
  await home.selectOption({ label: 'Workbench (this server)' });
  // This server is sent as null and not by name. Being the second post, right after the one for
  // Boathouse, it also shows that the two choices for this device sent nothing to this path.
  await expect.poll(() => posted(server, '/settings/services')[1]).toEqual({ service: 'music', server: null });

  server.role = 'member';
  await home.selectOption({ label: 'Boathouse' });
  await page.getByText('This device isn’t an admin’s any more').waitFor();
  // The refused choice must not stay on show: the home server reads as it did before.
  expect(await music.getByTestId('service-home').textContent()).toBe('Workbench (this server)');
});

test('a project folder that is missing is made, and New chat offers it at once', async () => {
  // The lists tell of a change only later.
  const server = await startServer([], { pace: { lists: [10_000, 10_000] } });
  // The only folder is marked as missing, so New chat has nowhere to put a project and says so
  // first.
  server.state(newChat).roots = [{ path: '/home/ada/work', label: '~/work', default: true, missing: true }];
  const page = await openPaired(server, '/new');
  const key = (name: string) => page.getByRole('button', { name, exact: true });
  const startProject = async () => {
    await page.getByRole('button', { name: 'Where and which agent' }).click();
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^Where/ })
      .click();
    await page.getByRole('menuitemradio', { name: 'New project…' }).click();
  };
  await startProject();
  await page.getByTestId('no-root').waitFor();

  // Goes to the page through the app's own function. It is passed as a string because the global
  // exists only in the page.
  await page.evaluate("__mivoraOpen('/settings/projects')");
  await key('Create').click();
  await page.getByText('Made /home/ada/work.').waitFor();
  // This is both the only folder and the default one, so it cannot be removed.
  expect(await key('Remove').isDisabled()).toBe(true);
  await page.evaluate("__mivoraOpen('/new')");
  await startProject();
  await page.getByTestId('root-prefix').waitFor();
  expect(await page.getByTestId('no-root').count()).toBe(0);
});

test('adding a project folder names the folders that it would make, and makes them only when told to', async () => {
  const { server, page, press } = await openWithSamples('/settings/projects', newChat);
  const path = page.getByRole('textbox');
  await path.fill(' ~/tides/new ');
  await path.press('Enter');
  await page.getByText('Creates /home/ada/tides/new').waitFor();
  // Pressing Enter again only repeats the question. Both posts carry the trimmed path and nothing
  // that permits making folders.
  await path.press('Enter');
  await expect.poll(() => posted(server, '/projects/roots')).toEqual(Array(2).fill({ path: '~/tides/new' }));
  expect(await page.getByRole('alert').count()).toBe(0);

  await path.fill('~/tides');
  // The question belongs to the path it was asked for. Once the text changes it has to go, or
  // agreeing would make a folder that was never named.
  await page.getByText(/^Creates/).waitFor({ state: 'detached' });
  await path.press('Enter');
  await page.getByText('Creates /home/ada/tides').waitFor();
  await ready(page.getByRole('button', { name: 'Create and add' }));
  await press('Create and add');
  await page.getByText('Made /home/ada/tides and added ~/tides.').waitFor();
  // The field is emptied for the next folder, and the list has three rows with the new one.
  expect([await path.inputValue(), await page.locator('[data-folder]').count()]).toEqual(['', 3]);

  // Holding the answer leaves time to measure the row in the middle of the change. Remove must
  // have the same left edge before, during and after it, or a press could land on the wrong
  // button.
  const answer = server.hold('POST /projects/roots/default');
  const removeKey = page.locator('[data-folder="/home/ada/tides"]').getByRole('button', { name: 'Remove' });
  const left = (await removeKey.boundingBox())?.x;
  await press('Make default', '[data-folder="/home/ada/tides"]');
  expect((await removeKey.boundingBox())?.x).toBe(left);
  answer();
  await page.getByText('New projects now go in ~/tides').waitFor();
  expect((await removeKey.boundingBox())?.x).toBe(left);
  await press('Remove', '[data-folder="/home/ada/tides"]');
  await page.getByText('Removed ~/tides.').waitFor();
});

test('an admin lets somebody in as a guest, and removes them again', async () => {
  const server = await startServer([], { pace: { lists: [10_000, 10_000] } });
  const page = await openPaired(server, '/settings/device');
  await page.getByRole('link', { name: 'People' }).click();
  const key = (name: string) => page.getByRole('button', { name, exact: true });
  const address = page.getByLabel('Add someone by email');
  const role = page.getByLabel('Role');
  // A role that was chosen for nobody is not the next one's.
  await role.selectOption('Admin');
  await page.reload();
  expect(await role.inputValue()).toBe('member');
  // The answers to the changes say enough.
  server.faults = [{ method: 'GET', path: '/settings/people', times: 9, do: 500 }];
  // Not an address yet, so the server refuses it. The typed text has to stay in the box for the
  // correction that follows.
  await address.fill('bo');
  await role.selectOption('Guest');
  await ready(key('Add'));
  await address.press('Enter');
  await page.getByRole('alert').filter({ hasText: 'That isn’t an email address.' }).waitFor();
  // It is selected, for whoever types the next one without looking.
  await address.press('End');
  await address.pressSequentially('@example.org');
  // The message has moved it.
  await ready(key('Add'));
  await address.press('Enter');
  const bo = page.locator('[data-person="bo@example.org"]');
  await bo.getByText('Guest').waitFor();
  expect(await address.inputValue()).toBe('');

  await key('Remove').click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Remove' }).click();
  await page.getByText('No one has been added yet.').waitFor();
  expect(await page.getByRole('alert').count()).toBe(0);
  // The refused try was sent as well, as the check is the server's. Removing goes to the same path
  // as adding, told apart by its remove flag.
  expect(posted(server, '/settings/people')).toEqual([
    { email: 'bo', role: 'guest' },
    { email: 'bo@example.org', role: 'guest' },
    { email: 'bo@example.org', remove: true },
  ]);

  // The faults are lifted first, so that the reload shows the refusal for a member and not a
  // failed request.
  server.faults = [];
  server.role = 'member';
  await page.reload();
  await page.getByText('Only an admin’s device can see').waitFor();
  expect(await page.locator('main').getByRole('button').count()).toBe(0);
});

// Each row gives the page, the path its form posts to, and the text to add. One body serves both,
// as people and project folders have to behave alike here.
test.each([
  ['/settings/people-view', '/settings/people', 'bo@example.org'],
  ['/settings/projects', '/projects/roots', '~/boats'],
])('%s lists what was added, also if the user has left and come back before the answer', async (path, call, added) => {
  // The lists are slowed to far beyond the length of the test, so the new entry can only come from
  // the answer to the post.
  const server = await startServer([], { pace: { lists: [60_000, 60_000] } });
  const page = await openPaired(server, path);
  const box = page.getByRole('textbox');
  const answer = server.hold(`POST ${call}`);
  await box.fill(added);
  await ready(page.getByRole('button', { name: 'Add', exact: true }));
  await box.press('Enter');
  await expect.poll(() => posted(server, call).length).toBe(1);
  await page.getByRole('link', { name: 'Back' }).click();
  // Makes sure that the first form is really gone. The box found after coming back is a new one,
  // yet it must show the text still being sent.
  await box.waitFor({ state: 'detached' });
  await page.evaluate(`__mivoraOpen('${path}')`);
  await expect.poll(() => box.inputValue()).toBe(added);
  answer();
  await page.getByRole('listitem').filter({ hasText: added }).waitFor();
  // The answer belongs to a post that the earlier form sent. It must still empty the box of the
  // new one, or the entry would seem unsent.
  await expect.poll(() => box.inputValue()).toBe('');
});

test('addresses that are typed faster than the server answers are all let in, and one whose answer is lost is listed', async () => {
  const server = await startServer([], { pace: { answer: [1_000, 1_000], slowAnswer: [1_000, 1_000] } });
  const page = await openPaired(server, '/settings/people-view');
  const addresses = ['ada', 'bo', 'cleo', 'da', 'eve', 'finn'].map((name) => `${name}@example.org`);
  const listed = () => page.locator('[data-person]').evaluateAll((rows) => rows.map((row) => row.dataset.person));
  await page.getByRole('textbox').click();
  for (const address of addresses) await page.keyboard.type(`${address}\n`, { delay: 30 });
  // Six answers of a second each, taken one after another, need about 6 seconds, hence the longer
  // limit. The order must be that of typing.
  await expect.poll(listed, { timeout: 10_000 }).toEqual(addresses);
  expect(server.state(peopleAccess).people.map(({ email }) => email)).toEqual(addresses);

  // The server's answer to this post is lost, so the page cannot learn from it that the address
  // was let in and has to find out in another way.
  server.faults = [{ method: 'POST', path: '/settings/people', times: 1, do: 'cut' }];
  await page.keyboard.type('gus@example.org\n');
  await expect.poll(listed, { timeout: 10_000 }).toEqual([...addresses, 'gus@example.org']);
});

test.each([
  ['/settings/projects', 'main'],
  ['/settings/music', '#stremio-addons'],
])('%s: a second press of Remove leaves the next one alone', async (path, part) => {
  const server = await startServer();
  const names = ['a', 'b', 'c'];
  // Both pages get three entries of the same names, so one body can count their Remove buttons.
  server.state(newChat).roots = names.map((name) => ({ path: `/home/ada/${name}` }));
  Object.assign(server.state(watchAccounts), { addons: names.map((id) => ({ id, name: id, address: id })) });
  const page = await openPaired(server);
  await page.evaluate(() => localStorage.setItem('mivora.chat.advanced', '1'));
  await go(page, path);
  const keys = page.locator(part).getByRole('button', { name: 'Remove' });
  await ready(keys.first());
  await keys.first().click();
  await expect.poll(() => keys.count()).toBe(2);
  // The locator is looked up afresh, so first() is now the entry that moved up into the removed
  // one's place. With force the click skips Playwright's own checks and lands at once, like a
  // hasty second press.
  await keys.first().click({ force: true });
  // Gives a wrong removal time to show. Checked at once, the count would be 2 in either case.
  await page.waitForTimeout(300);
  expect(await keys.count()).toBe(2);
});

test('a model is checked, guarded while unsaved, saved, and refused to others than admins', async () => {
  const { server, page, press } = await openWithSamples('/settings/models-view', models);
  const titles = '[data-role=titles]';
  await press('Change', titles);
  await press('Other…');
  // Looks like a command's option and not like a model, and is turned down with an error. The list
  // of posts below shows that it was not saved.
  await page.getByTestId('model-other-input').fill('--help');
  await press('Save');
  await page.getByTestId('model-choose-error').waitFor();
  await page.getByTestId('model-other-input').fill(' own/model ');

  await page.getByRole('link', { name: 'Back' }).click();
  // Leaving with an unsaved choice asks first. Stay must keep the typed model, since the Save
  // after it still sends it, trimmed to “own/model”.
  await page.getByText('Your change to Thread titles isn’t saved yet.').waitFor();
  await press('Stay');
  await press('Save');
  await page.locator(titles).getByTestId('model-chosen').waitFor();
  expect(posted(server, '/settings/models')).toEqual([{ key: 'titles', model: 'own/model' }]);

  await press('Change', titles);
  await press('Back to default');
  // The role changes while a choice is open, so the page learns of it only from the refused save.
  // It must then drop the open choice and the buttons for changing.
  server.role = 'member';
  await press('Save');
  await page.getByTestId('models-read-only').waitFor();
  expect(await page.locator('[data-testid=model-change], [data-testid=model-unsaved]').count()).toBe(0);
  server.role = 'guest';
  await page.reload();
  await page.getByTestId('models-guest').waitFor();
});

test('leaving the models page drops an unsaved change', async () => {
  const { server, page, press } = await openWithSamples('/settings/models-view', models);
  await press('Change', '[data-role=titles]');
  await press('kestrel/large');
  await page.getByRole('link', { name: 'Back' }).click();
  await press('Leave');
  await page.getByTestId('models').waitFor({ state: 'detached' });
  // Picking a model in the list is not yet saving it, so after Leave the server has heard nothing.
  expect(posted(server, '/settings/models')).toEqual([]);
});

test('an agent is updated in a terminal, signed out, and given a key that never shows', async () => {
  const { server, page, press } = await openWithSamples('/settings/agents', newChat, agents);
  await press('Update to 0.63.2');
  await page.getByRole('heading', { name: 'Codex: Update' }).waitFor();
  // While one terminal run is open no other can be started.
  expect(await page.getByRole('button', { name: 'Fix all' }).isDisabled()).toBe(true);
  await press('Done');
  await page.getByText('0.63.2 · signed in (ada@example.org) · up to date').waitFor();
  // The button says Update, but the action sent is “install”.
  expect(posted(server, '/harnesses/run')).toEqual([{ agent: 'codex', action: 'install' }]);

  const club = '[data-agent="claude:club"]';
  // Replaces the usual answer with a failed run. The exit code has to reach the user, and the
  // account stays listed, as the next steps still use it.
  server.answers['POST /harnesses/logout'] = { exit: 2, lines: [] };
  await press('Sign out', club);
  // The first press asks and the second confirms. One post in the log shows that the first sent
  // nothing.
  await press('Sign out', club);
  await page.getByRole('alert').filter({ hasText: 'exit 2' }).waitFor();
  expect(posted(server, '/harnesses/logout')).toEqual([{ agent: 'claude', profile: 'club' }]);
  await press('Remove', club);
  await press('Remove', club);
  await page.locator(club).waitFor({ state: 'detached' });

  await press('Add Kestrel key');
  await page.getByLabel('Kestrel API key').fill(' s3cret ');
  expect(await page.content()).not.toContain('s3cret');
  await press('Save');
  await page.getByText('Kestrel: key set').waitFor();
  // The key is sent without the blanks around it, and to opencode as the agent, with Kestrel as
  // the provider.
  expect(posted(server, '/harnesses/apikey')).toEqual([{ agent: 'opencode', provider: 'kestrel', key: 's3cret' }]);

  await press('Fix all');
  await press('Done');
  await page.getByTestId('setup-machine').waitFor({ state: 'detached' });

  await page.evaluate(() => localStorage.setItem('mivora.chat.advanced', '1'));
  await page.reload();
  await press('Add another account');
  await page.getByRole('textbox').fill(' Work ');
  await press('Add another account');
  // The typed name becomes part of the account's id, trimmed and in lower case: “ Work ” gives
  // “claude:work”.
  await page.locator('[data-agent="claude:work"]').getByText('signed out').waitFor();
});

test('a sign-in that shows a code is there again after a reload, and is started once', async () => {
  const { server, page, press } = await openWithSamples('/settings/agents', newChat, agents);
  await press('Sign in', '[data-agent=pi]');
  const code = page.getByTestId('setup-window').getByRole('button', { name: /^WDJB-MJHT/ });
  await code.waitFor();
  await page.reload();
  // The sign-in goes on at the server while the page reloads. The page must find it again and show
  // the same code, not start another.
  await code.waitFor();
  await page.getByText('Press Enter once you have signed in').waitFor();
  await page.getByRole('textbox').press('Enter');
  await press('Done');
  await page.reload();
  await page.locator('[data-agent=pi]').waitFor();
  // After Done and another reload the code is gone. The single run in the log shows that neither
  // reload started the sign-in again.
  expect([await code.count(), posted(server, '/harnesses/run').length]).toEqual([0, 1]);

  const state = server.state(bridges);
  state.bridges = [sampleBridge('whatsapp', 'WhatsApp', {})];
  await go(page, '/settings/bridges');
  await press('Sign in');
  const scan = page.getByLabel('The code to scan');
  await scan.waitFor();
  // For a bridge the same holds when the user goes to another page and comes back.
  await go(page, '/chats');
  await go(page, '/settings/bridges');
  await scan.waitFor();
  await press('Cancel');
  await page.getByTestId('bridges-page').waitFor();
  // Exactly one login, now cancelled: coming back joined the one that was running, and Cancel
  // ended it at the server too.
  await expect.poll(() => state.logins.map(({ answer }) => answer.status)).toEqual(['cancelled']);
});

test('a persona’s prompt follows the chosen agent', async () => {
  const { page, press } = await openWithSamples('/settings/prompts-view', newChat, prompts);
  await press('skipper');
  await page.getByText('Claude: added to the system prompt').waitFor();
  // The persona is the same, but how its prompt is handed over depends on the agent, so the note
  // has to change with the choice.
  await press('Codex');
  await page.getByText('Codex: put before the first message').waitFor();
});

test('the About page starts at its top, however far the settings were scrolled', async () => {
  // The low window makes the settings taller than the view. Playwright scrolls to the link before
  // it clicks, so the page is left scrolled down, and About must not take that position over.
  const page = await openApp('/settings', { viewport: { width: 390, height: 500 } });
  await page.getByRole('link', { name: 'About Mivora' }).click();
  await page.getByTestId('news').waitFor();
  expect(await page.evaluate(() => scrollY)).toBe(0);
});

test('the About page opens unpaired, at the release notes when asked', async () => {
  const page = await openApp('/about#whats-new', { viewport: { width: 390, height: 600 } });
  // The notes sit close to the top edge only if the page has scrolled to them. The poll allows for
  // content that loads late and moves them.
  await expect.poll(async () => (await page.locator('#whats-new').boundingBox())?.y).toBeLessThan(100);
  expect(await page.getByTestId('server').textContent()).toMatch(/ · not paired$/);
});
