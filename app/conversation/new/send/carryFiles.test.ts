/*
 * Checks that the files of a message are fetched from the server that holds them and uploaded to
 * the one that the message goes to. Stubbed servers answer the calls, and the list of sent
 * requests shows where they went. The module under test is imported after startCore has been given
 * the stored pairings and upload records.
 */
import { expect, test } from 'vitest';
import { home, other, pairedWithBoth, startCore } from '~/core/net/testCore';

const message = (path: string) => `Look\n\nShared file: ${path}`;

/**
 * GETs are answered with read, where 404 stands for a failed fetch, and an upload gets /copy/a as
 * its new path.
 */
async function carry(uploadedTo: string | undefined, to: string, read: object | number = {}) {
  // An undefined server drops out of the JSON, so the path then has no recorded origin.
  const stored = { ...pairedWithBoth(), 'mivora.chat.uploadServers': JSON.stringify({ '/up/a': uploadedTo }) };
  const { sent } = await startCore(stored, ({ method }) => (method === 'GET' ? read : { path: '/copy/a' }));
  const { carryFiles } = await import('./carryFiles');
  const text = await carryFiles(message('/up/a'), to, () => {});
  return { text, requests: sent.map(({ method, to }) => `${method} ${to}`) };
}

// A file whose holder is unrecorded or no longer paired is taken to be on the current server, here
// home. So the unpaired one needs no copy to home.
test.each([
  [other, home, '/copy/a', [`GET ${other}`, `POST ${home}`]],
  [home, other, '/copy/a', [`GET ${home}`, `POST ${other}`]],
  [undefined, other, '/copy/a', [`GET ${home}`, `POST ${other}`]],
  [other, other, '/up/a', []],
  [home, home, '/up/a', []],
  ['https://unpaired.test', home, '/up/a', []],
])('a file uploaded to %s is sent to %s as %s', async (uploadedTo, to, path, requests) => {
  expect(await carry(uploadedTo, to)).toEqual({ text: message(path), requests });
});

test('an upload that is gone fails the message, and a path of unknown origin stays as written', async () => {
  await expect(carry(home, other, 404)).rejects.toMatchObject({ status: 404 });
  expect(await carry(undefined, other, 404)).toMatchObject({ text: message('/up/a') });
});

test('files pass between a server and the chats that the phone bridges', async () => {
  const { sent } = await startCore(pairedWithBoth(), ({ method }) => (method === 'GET' ? {} : { path: '/copy/a' }));
  const { carryFiles, carryFilesToThread } = await import('./carryFiles');

  const onPhone = await carryFilesToThread(message('/up/a'), 'phone.ann', () => {});
  expect(onPhone).toMatch(/^Look\n\nShared file: phone-file:\w+\/a$/);
  // The phone holds the files of both chats, so the reference stays valid and nothing is copied.
  expect(await carryFilesToThread(onPhone, 'phone.bo', () => {})).toBe(onPhone);
  expect(await carryFiles(onPhone, other, () => {})).toBe(message('/copy/a'));
  expect(sent.map(({ method, to }) => `${method} ${to}`)).toEqual([`GET ${home}`, `POST ${other}`]);

  await expect(carryFiles(message('phone-file:gone/a'), home, () => {})).rejects.toThrow();
});
