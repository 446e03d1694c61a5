import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { setServerBase } from '~/core/servers/serverBase';
import { clearAllCaches } from '~/core/sessions/cachedLists';
import { ThreadRow } from '~/lists/list/row/ThreadRow';
import { ThreadList } from '~/lists/list/ThreadList';
import { InSpeechProvider } from '~/speech/store/SpeechProvider';
import { takeStates } from '../../../app/core/sessions/reads/states';
import { type Figure, frame, painted, phone, settle, until } from '../figures';
import { layOut } from '../plainList';
import { benchSessions } from './sessions';

const server = 'https://bench.test';

/** The list of threads as users see it, waiting for a server that answers only when the bench says so. */
async function openList(count: number) {
  const sessions = benchSessions(count).map((row, at) => ({
    ...row,
    project: `project-${at % 8}`,
    archived: at % 5 === 1,
  }));
  const body = JSON.stringify({ ok: true, sessions });
  const realFetch = window.fetch;
  let respond: ((response: Response) => void) | undefined;
  window.fetch = (address) =>
    new Promise((resolve) => {
      // What an earlier bench has left behind may still ask its own server.
      if (address === `${server}/targets`) respond = resolve;
    });
  setServerBase(server);
  await clearAllCaches();
  const place = phone();
  const root = createRoot(place);
  root.render(
    <MemoryRouter>
      <InSpeechProvider value>
        <ThreadList mode="threads" />
      </InSpeechProvider>
    </MemoryRouter>,
  );
  await until(() => respond !== undefined);
  await frame();
  return {
    sessions,
    answer: () => respond?.(new Response(body)),
    firstRow: () => place.querySelector('.thread-row'),
    close() {
      root.unmount();
      place.remove();
      window.fetch = realFetch;
    },
  };
}

/** From the server's answer to the frame that shows the first rows. */
async function firstRows(count: number): Promise<number> {
  const list = await openList(count);
  const start = performance.now();
  list.answer();
  while (!list.firstRow()) await new Promise((next) => requestAnimationFrame(next));
  await painted();
  const time = performance.now() - start;
  list.close();
  return time;
}

/** The first rows of 2,000 conversations, against those of 100. */
export async function listOpen(): Promise<Figure[]> {
  let [value, baseline] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY];
  for (let turn = 0; turn < 20; turn += 1) {
    value = Math.min(value, await firstRows(2_000));
    baseline = Math.min(baseline, await firstRows(100));
  }
  return [{ name: 'list.open', value, unit: 'ms', baseline }];
}

/** Counts the renders of rows that mount from now on. */
function countRowRenders() {
  const memoised = ThreadRow as unknown as { type: (props: unknown) => unknown };
  const render = memoised.type;
  const counter = { renders: 0, stop: () => Object.assign(memoised, { type: render }) };
  memoised.type = (props) => {
    counter.renders += 1;
    return render(props);
  };
  return counter;
}

/** One of ten running threads starts and stops working, which moves it to the top and back. */
async function changeAmong(count: number): Promise<number> {
  const counter = countRowRenders();
  const list = await openList(count);
  list.answer();
  const running = list.sessions.filter(({ live }) => live).slice(-10);
  const report = (working: boolean) => {
    const stateAt = (at: number) => (working && at === 5 ? 'working' : 'waiting');
    const sessions = running.map(({ session, title }, at) => ({ session, title, state: stateAt(at) }));
    flushSync(() => takeStates({ sessions }));
    layOut();
  };
  await until(() => list.firstRow() !== null);
  report(true);
  report(false);
  await settle();

  const calls = 10;
  let fastest = Number.POSITIVE_INFINITY;
  for (let turn = 0; turn < 60; turn += 1) {
    counter.renders = 0;
    const start = performance.now();
    for (let call = 1; call <= calls; call += 1) report(call % 2 === 1);
    fastest = Math.min(fastest, (performance.now() - start) / calls);
    if (counter.renders !== calls) throw new Error(`${calls} changes redrew ${counter.renders} rows.`);
    await frame();
  }
  list.close();
  counter.stop();
  return fastest;
}

/** One conversation's new state among 2,000, against among 100. It redraws one row. */
export async function listChange(): Promise<Figure[]> {
  await changeAmong(100);
  return [{ name: 'list.change', value: await changeAmong(2_000), unit: 'ms', baseline: await changeAmong(100) }];
}
