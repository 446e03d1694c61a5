import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

let answerStatus = (_: object) => {};
const status = () =>
  new Promise((resolve) => {
    answerStatus = resolve;
  });
installFakeShell({ ReadIt: { signIn: {}, signOut: {}, status } });
const { refreshSiteSignIns, signedInSites, signInToSite, signOutOfSite, siteHost } = await import('./readIt');

test('a site’s web and mobile addresses share one key', () => {
  const addresses = ['https://m.example.org/a', 'https://WWW.example.org', 'https://m.www.example.org', 'example.org'];
  expect(addresses.map(siteHost)).toEqual(['example.org', 'example.org', 'www.example.org', '']);
});

test('sign-ins and sign-outs made while a refresh runs outlast its answer', async () => {
  for (const site of ['kept.org', 'lapsed.org', 'left.org']) await signInToSite(`https://${site}`, 'Done');
  const refresh = refreshSiteSignIns(['asked.org']);
  await signInToSite('https://www.asked.org/page', 'Done');
  await signInToSite('https://new.org', 'Done');
  await signOutOfSite('left.org');
  answerStatus({ signedIn: { 'kept.org': true, 'left.org': true, 'asked.org': false } });
  expect(await refresh).toContain('lapsed.org');
  expect(signedInSites()).toEqual(['kept.org', 'asked.org', 'new.org']);
});
