import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

let answerStatus = (_: object) => {};
const status = () =>
  new Promise((resolve) => {
    answerStatus = resolve;
  });
installFakeShell({ ReadIt: { signIn: {}, status } });
const { refreshSiteSignIns, signedInSites, signInToSite, siteHost } = await import('./readIt');

test('a site’s web and mobile addresses share one key', () => {
  const addresses = ['https://m.example.org/a', 'https://WWW.example.org', 'https://m.www.example.org', 'example.org'];
  expect(addresses.map(siteHost)).toEqual(['example.org', 'example.org', 'www.example.org', '']);
});

test('a site that is signed in to while a refresh runs outlasts its answer', async () => {
  for (const site of ['kept.org', 'lapsed.org']) await signInToSite(`https://${site}`, 'Done');
  const refresh = refreshSiteSignIns(['asked.org']);
  await signInToSite('https://new.org', 'Done');
  answerStatus({ signedIn: { 'kept.org': true, 'asked.org': true } });
  expect(await refresh).toEqual(['lapsed.org']);
  expect(signedInSites()).toEqual(['kept.org', 'asked.org', 'new.org']);
});
