/*
 * Renders the whole thread page in a browser and checks behaviour that depends on timing or
 * layout: sealing, double presses, repeated stops and very long text. The API module is spied on,
 * so the tests can read what the page sent.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { sendSessionAnswer, stopSession } from '~/core/api/conversations/conversations';
import { patchCachedSession } from '~/core/sessions/rows/rowChanges';
import { showThreadPage, textMessage } from './testThreadPage';

// With `spy`, the module's functions keep their real behaviour until a test replaces one.
vi.mock('~/core/api/conversations/conversations', { spy: true });

const approval = { key: 'k', kind: 'permission', question: 'Run the tests?', options: [{ n: 1, label: 'Allow' }] };
const allow = page.getByRole('button', { name: 'Allow' });

test('a thread that is sealed shows neither its messages nor its open permission', async () => {
  const { session } = await showThreadPage({ messages: [textMessage('a', 'user', 'A secret')], approval });
  await expect.element(allow).toBeVisible();
  patchCachedSession(session, { sealed: true });
  await expect.element(page.getByText('This thread is sealed')).toBeVisible();
  expect([allow.query(), page.getByText('A secret').query()]).toEqual([null, null]);
});

test('two presses before the page has rendered again answer once', async () => {
  // A promise that never settles keeps the first answer under way during the second press.
  vi.mocked(sendSessionAnswer).mockReturnValue(new Promise(() => {}));
  await showThreadPage({ approval });
  // A trial click waits until the button can be pressed but doesn't press it. The two DOM clicks
  // then run in one task, with no render between them.
  await allow.click({ trial: true });
  const key = allow.element() as HTMLElement;
  key.click();
  key.click();
  expect(sendSessionAnswer).toHaveBeenCalledOnce();
});

test('only a stop that follows another within five seconds silences the voice', async () => {
  vi.mocked(stopSession).mockResolvedValue(undefined as never);
  await showThreadPage({ messages: [textMessage('a', 'user', 'Go on')], state: 'working' });
  const stop = page.getByRole('button', { name: 'Stop' });
  await expect.element(stop).toBeVisible();
  // The press at 4 s comes 4 s after the first and silences; the one at 10 s comes 6 s after the
  // second, so it counts as a first press again.
  for (const at of [0, 4_000, 10_000]) {
    const clock = vi.spyOn(performance, 'now').mockReturnValue(at);
    (stop.element() as HTMLElement).click();
    clock.mockRestore();
  }
  expect(vi.mocked(stopSession).mock.calls.map(([{ speech }]) => speech)).toEqual(['auto', 'silence', 'auto']);
});

test.each([
  ['prose', 'a.'.repeat(30_000)],
  ['code', `\`\`\`\n${'a.'.repeat(30_000)}\n\`\`\``],
])('a long run without blanks in %s is laid out without kerning, which would take seconds', async (_kind, text) => {
  await showThreadPage({ messages: [textMessage('a', 'assistant', text), textMessage('b', 'user', text)] });
  const runs = () => page.getByText('a.'.repeat(1_000)).elements();
  await expect.poll(() => runs().length).toBe(2);
  expect(runs().map((run) => getComputedStyle(run).fontKerning)).toEqual(['none', 'none']);
});
