/*
 * Checks what `openBytes` does with a chat's file on the phone: saving comes first, opening is
 * tried if that is refused, and if both fail the first reason is reported. A shell that can't save
 * at all gets no second try.
 */
import { expect, test } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

const fail = (message: string) => () => {
  throw new Error(message);
};
const shell = installFakeShell({ FileOpen: { save: {}, open: {} } });
/**
 * Imported after the fake shell is installed; a static import would be evaluated before it.
 */
const { openBytes } = await import('./openExternally');

test.each([
  ['is saved', { where: 'downloads' }, {}, 'downloads', ['save']],
  ['opens if the phone refuses to save it', fail('only pictures'), {}, undefined, ['save', 'open']],
  [
    'says why it was not saved if it does not open either',
    fail('no room'),
    fail('no app'),
    'no room',
    ['save', 'open'],
  ],
  ['asks for an update of a shell that cannot save', fail('not implemented'), {}, 'update', ['save']],
])('a file of a chat %s', async (_, save, open, outcome, calls) => {
  shell.plugins.FileOpen = { save, open };
  shell.calls.length = 0;
  const opening = openBytes(new Blob(['1;2']), 'tides.csv', 'text/csv');
  expect(await opening.catch(({ message }) => message)).toBe(outcome);
  expect(shell.calls.map(([name]) => name)).toEqual(calls.map((name) => `FileOpen.${name}`));
  expect(shell.calls.at(-1)?.[1]).toMatchObject({ name: 'tides.csv', type: 'text/csv' });
});
