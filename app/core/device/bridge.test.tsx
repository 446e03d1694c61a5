/*
 * Runs the native wrappers against a fake phone shell and checks what they return, pass on and
 * send. The tests share one shell and one set of modules, so replaced plugins and memoised answers
 * carry over between them.
 */
import { expect, test, vi } from 'vitest';
import { installFakeShell } from '~/core/native/fakeShell';

const shell = installFakeShell({
  Screen: { state: { on: false }, keepOn: {} },
  Assist: { targets: () => Promise.reject(new Error('busy')) },
  FileOpen: { save: { where: 'downloads' } },
  App: { getInfo: { version: '2.1', build: '45' } },
});
/**
 * Imported only once the fake shell is installed; static imports would be evaluated before it.
 */
const { holdScreenOn, isScreenCovered, isScreenOff, turnScreenOff } = await import('~/core/native/screen');
const { onNoticeTap } = await import('~/core/native/surfaces/header');
const { handOffTargets } = await import('~/core/native/handOff');
const { onHandsFreeKey } = await import('~/core/native/launchKeys');
const { saveToDevice } = await import('~/core/native/files/saveToDevice');
const { shellVersion } = await import('~/core/native/shell/shellVersion');

const called = (method: string) => shell.calls.filter(([name]) => name === method).map(([, request]) => request);

test('events are validated, and stop after unsubscribing', async () => {
  const tapped = vi.fn();
  const stop = onNoticeTap(tapped);
  await expect.poll(() => shell.listening('Screen', 'noticeTap')).toBe(1);
  shell.fire('Screen', 'noticeTap', { session: 'garden' });
  shell.fire('Screen', 'noticeTap', { session: 7 });
  // A missing payload is checked as an empty object, which has no session and is dropped like the
  // number 7.
  shell.fire('Screen', 'noticeTap');
  expect(tapped.mock.calls).toEqual([['garden']]);
  stop();
  stop();
  await expect.poll(() => shell.listening('Screen', 'noticeTap')).toBe(0);

  // Unsubscribes while the shell is still registering: the listener is removed as soon as its
  // handle arrives.
  onNoticeTap(tapped)();
  const pressed = vi.fn();
  onHandsFreeKey(pressed);
  await expect.poll(() => shell.listening('Screen', 'handsFree')).toBe(1);
  await expect.poll(() => shell.listening('Screen', 'noticeTap')).toBe(0);
  // An unusable time does not drop the key press; the listener gets a number instead.
  shell.fire('Screen', 'handsFree', { at: 'soon' });
  expect(pressed).toHaveBeenCalledWith(expect.any(Number));
});

test('a failing or outdated plugin returns the fallback', async () => {
  expect([await isScreenOff(), await isScreenCovered(), await turnScreenOff()]).toEqual([true, false, 'unsupported']);
  expect(await shellVersion()).toBe('2.1 (45)');
  expect(await handOffTargets()).toEqual([]);
  shell.plugins.Assist = { targets: { targets: [{ id: 'notes', label: 'Notes' }] } };
  // The fallback for the busy error is memoised, so the plugin that now works is not asked.
  expect(await handOffTargets()).toEqual([]);
  expect(called('Assist.targets')).toHaveLength(1);
});

test('saving distinguishes an outdated shell from a refusal', async () => {
  const photo = { url: '', data: 'eA==', name: 'a.jpg', kind: 'image', type: 'image/jpeg', headers: {} };
  const refuse = (message: string) => {
    shell.plugins.FileOpen = { save: () => Promise.reject(new Error(message)) };
  };
  expect(await saveToDevice(photo)).toBe('downloads');
  // Only an error that says the method is not implemented becomes null; others reach the caller.
  refuse('"FileOpen.save()" is not implemented on android');
  expect(await saveToDevice(photo)).toBeNull();
  refuse('no space left');
  await expect(saveToDevice(photo)).rejects.toThrow('no space left');
});

test('the screen stays on from the first holder to the last', async () => {
  // The holders count 1, 2, 1, 0, 0, 1: if the surplus release went below zero, the last hold
  // would not switch the screen on.
  for (const hold of [true, true, false, false, false, true]) holdScreenOn(hold);
  await expect.poll(() => called('Screen.keepOn')).toEqual([{ on: true }, { on: false }, { on: true }]);
});
