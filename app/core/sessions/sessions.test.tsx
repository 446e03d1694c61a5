/*
 * Renders tiny components over the session stores and checks the page text they produce. The first
 * two tests stub `fetch` and count or delay its answers; the last fills the row store directly and
 * counts renders. `expect.poll` waits for the stores' asynchronous updates before the exact
 * checks.
 */
import { Profiler } from 'react';
import { expect, test, vi } from 'vitest';
import { resetAllServerStores } from '~/core/servers/serverStore';
import { render } from '~/lib/testing/render';
import { useSessionStates } from './reads/states';
import { useKnownSession } from './rows/knownSessions';
import { patchCachedSession } from './rows/rowChanges';
import { keepRows } from './rows/rowStore';
import { useSessions } from './sessions';

const State = ({ on }: { on?: boolean }) => <b>{useSessionStates(on).a}</b>;
const List = () => <i>{useSessions().sessions.map(({ title }) => title)}</i>;
const Row = ({ session }: { session: string }) => useKnownSession(session)?.title;
const shown = () => document.body.textContent?.trim();

/**
 * Keyed by URL path. The state is `waiting` with one agent running, which is shown as `working`.
 */
const answers: Record<string, object> = {
  '/targets': { sessions: [{ session: 'a', title: 'A' }] },
  '/sessions/state': { sessions: [{ session: 'a', state: 'waiting', background: { agents: 1, commands: 0 } }] },
};

test('several screens share one state poll, which stops when they unmount', async () => {
  // Builds a new `Response` per call, because a body can be read only once.
  const asked = vi.fn((url: string) => Promise.resolve(Response.json(answers[new URL(url).pathname])));
  vi.stubGlobal('fetch', asked);
  // List requests pass through the same mock, so only state requests are counted.
  const polls = () => asked.mock.calls.filter(([url]) => url.endsWith('/sessions/state')).length;
  const show = await render([<State key="1" />, <State key="2" />, <State key="3" on={false} />, <List key="4" />]);
  await expect.poll(shown).toBe('workingworkingworkingA');
  expect(polls()).toBe(1);
  await show(<State on={false} />);
  document.dispatchEvent(new Event('visibilitychange'));
  expect(polls()).toBe(1);
});

test('after a switch the new server’s states show, even if the old one never answers', async () => {
  resetAllServerStores();
  const asked = vi.fn(async () => Response.json({ sessions: [{ session: 'a', state: 'approval' }] }));
  // Only the first request hangs; later ones get the `approval` answer.
  asked.mockReturnValueOnce(new Promise(() => {}));
  vi.stubGlobal('fetch', asked);
  await render(<State />);
  // The hanging request must be out before the switch, or the new server's request would take the
  // pending promise.
  await expect.poll(() => asked).toHaveBeenCalledOnce();
  resetAllServerStores();
  await expect.poll(shown).toBe('approval');
});

test('a change of one session re-renders no other', async () => {
  const onRender = vi.fn();
  const sessions = ['x', 'y', 'z'];
  keepRows(sessions.map((session) => ({ session, title: session })));
  await render(
    sessions.map((session) => (
      <Profiler key={session} id={session} onRender={onRender}>
        <Row session={session} />
      </Profiler>
    )),
  );
  // Drops the mount renders, so that only those caused by the patch count.
  onRender.mockClear();
  patchCachedSession('y', { title: 'new' });
  await expect.poll(shown).toBe('xnewz');
  expect(onRender.mock.calls.map(([session]) => session)).toEqual(['y']);
});
