/*
 * Drives the async hooks through a probe component that records what each render returned, so that
 * tests can check passing states as well as the last one. Requests stay pending until a test
 * settles them by index, which lets answers arrive late, out of order or after an unmount.
 * `flushSync` makes a state change render before the next line reads it, and `expect.poll` waits
 * where a promise has to settle first.
 */
import { flushSync } from 'react-dom';
import { afterEach, expect, test, vi } from 'vitest';
import { useObjectUrl } from '~/lib/dom/useObjectUrl';
import { render } from '~/lib/testing/render';
import { setLateFailures } from './lateFailure';
import { useAction } from './useAction';
import { useLoad } from './useLoad';
import { useSaved } from './useSaved';

// The debounce test ends with fake timers on, and a failed assertion can leave them on elsewhere,
// so real ones come back here.
afterEach(() => vi.useRealTimers());

/** Renders a hook, and records what it returned in each render. */
async function renderHook<Input, Result>(useIt: (input: Input) => Result, first: NoInfer<Input>) {
  const results: Result[] = [];
  // biome-ignore lint/correctness/noComponentHookFactories: one probe for each hook under test
  function Probe({ input }: { input: Input }) {
    'use no memo';
    // Pushing is a side effect of rendering, and the directive above keeps React Compiler from
    // memoizing it away, so each render leaves its entry.
    results.push(useIt(input));
    return null;
  }
  const show = await render(<Probe input={first} />);
  return {
    results,
    now: () => results.at(-1) as Result,
    rerender: (input: Input) => void show(<Probe input={input} />),
    unmount: () => void show(null),
  };
}

/** Requests that the test answers by hand, in any order. */
function requests<T>() {
  const calls: { signal?: AbortSignal; resolve: (value: T) => void; reject: (error: Error) => void }[] = [];
  // The request only parks its callbacks, in the order of sending, and ignores its signal. An
  // aborted one can therefore still be answered, as a late response would be.
  const send = (signal?: AbortSignal) => new Promise<T>((resolve, reject) => calls.push({ signal, resolve, reject }));
  return { calls, send };
}

test('useLoad never shows one key’s data under another, and aborts what is no longer wanted', async () => {
  const { calls, send } = requests<string>();
  const hook = await renderHook((key: string | null) => ({ key, ...useLoad(key, send) }), 'a');
  calls[0]?.resolve('for a');
  await expect.poll(() => hook.now().data).toBe('for a');
  // This setter belongs to key `a`. It is called below when the key is already `c`, where it must
  // not change what is shown.
  const setDataOfA = hook.now().setData;

  hook.rerender('b');
  hook.rerender('c');
  expect(calls[1]?.signal?.aborted).toBe(true);
  calls[1]?.resolve('for b');
  setDataOfA('changed a');
  calls[2]?.resolve('for c');
  await expect.poll(() => hook.now().data).toBe('for c');
  // Looks through every recorded render, so even one passing render with `for b` under `c` would
  // fail. Renders without data are fine.
  expect(hook.results.filter(({ key, data }) => data && data !== `for ${key}`)).toEqual([]);

  hook.rerender(null);
  expect(hook.now()).toMatchObject({ data: undefined, loading: false });
  // The three requests are those for `a`, `b` and `c`; the null key sent none.
  expect(calls).toHaveLength(3);
});

test('useLoad shows the hits for earlier words only briefly, while it searches for new ones', async () => {
  const { calls, send } = requests<string>();
  const hook = await renderHook((key: string | null) => useLoad(key, send, { keepPrevious: 'briefly' }), 'a');
  calls[0]?.resolve('for a');
  await expect.poll(() => hook.now().data).toBe('for a');
  // Only the timeout functions are faked, so promises and `Date` go on as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  hook.rerender('slow');
  expect(hook.now()).toMatchObject({ data: 'for a', loading: true });
  flushSync(() => vi.advanceTimersByTime(1_000));
  expect(hook.now()).toMatchObject({ data: undefined, loading: true });
  vi.useRealTimers();
  calls[1]?.resolve('for slow');
  await expect.poll(() => hook.now().data).toBe('for slow');
  hook.rerender('b');
  expect(hook.now().data).toBe('for slow');
  // Nothing has loaded for `b` yet, so its failure also takes away the hits for `slow`. The failed
  // reload further down keeps `for b`, because that data is the key's own.
  calls[2]?.reject(new Error('down'));
  await expect.poll(hook.now).toMatchObject({ data: undefined, error: { message: 'down' } });

  flushSync(hook.now().reload);
  calls[3]?.resolve('for b');
  await expect.poll(() => hook.now().data).toBe('for b');
  flushSync(hook.now().reload);
  calls[4]?.reject(new Error('down'));
  await expect.poll(hook.now).toMatchObject({ data: 'for b', loading: false });
  hook.rerender(null);
  expect(hook.now().data).toBeUndefined();
});

test('useLoad keeps its data through a failed reload, and lets set data win over a request in flight', async () => {
  const { calls, send } = requests<string>();
  const hook = await renderHook((key: string) => useLoad(key, send), 'a');
  calls[0]?.resolve('first');
  await expect.poll(() => hook.now().data).toBe('first');
  flushSync(hook.now().reload);
  calls[1]?.reject(new Error('down'));
  await expect.poll(hook.now).toMatchObject({ data: 'first', error: { message: 'down' }, loading: false });

  flushSync(hook.now().reload);
  flushSync(() => hook.now().setData((data) => `${data}, edited`));
  // The third request is the second reload, still pending when the data is set. Aborting it keeps
  // its answer from overwriting the edit.
  expect(calls[2]?.signal?.aborted).toBe(true);
  expect(hook.now()).toMatchObject({ data: 'first, edited', error: undefined, loading: false });
});

test('useLoad waits for a pause in typing', async () => {
  const load = vi.fn(async (text: string | null) => text);
  const hook = await renderHook((text: string | null) => useLoad(text, () => load(text), { debounceMs: 400 }), null);
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  hook.rerender('ti');
  // One millisecond short of the pause. `tide` then starts the wait anew, so after 799 ms in all
  // `ti` has still not been asked for, nor has null.
  vi.advanceTimersByTime(399);
  hook.rerender('tide');
  vi.advanceTimersByTime(400);
  expect(load.mock.calls).toEqual([['tide']]);
});

test('useAction ignores a second press, reports a failure, and is free again after it', async () => {
  const { calls, send } = requests<void>();
  const hook = await renderHook(useAction, undefined);
  // The same `run` from the first render serves all three calls, so it has to know by itself
  // whether an action is pending, whatever that render showed.
  const { run } = hook.now();
  const first = run('save', send);
  expect(await run('delete', send)).toBe(false);
  await expect.poll(() => hook.now().running).toBe('save');
  calls[0]?.reject(new Error('refused'));
  expect(await first).toBe(false);
  await expect.poll(hook.now).toMatchObject({ busy: false, error: { message: 'refused' } });

  expect(await run('save', async () => hook.now().setNote('Saved'))).toBe(true);
  await expect.poll(hook.now).toMatchObject({ note: 'Saved', error: undefined });
});

test.each([
  ['both succeed', [], 'D'],
  ['the older fails', ['b'], 'D'],
  ['the newer fails', ['d'], 'B'],
  ['both fail', ['b', 'd'], 'a'],
])(
  'useSaved sends one change after the other, without those that a newer one replaces: %s',
  async (_, failing, shown) => {
    const sent: string[] = [];
    const save = async (value: string) => {
      sent.push(value);
      if (failing.includes(value)) throw new Error('refused');
      // Upper case tells the server's answer from the value set locally: `d` is shown at once, and
      // `D` once it is saved.
      return value.toUpperCase();
    };
    const hook = await renderHook((loaded: string) => useSaved(loaded, save), 'a');
    flushSync(() => {
      for (const value of ['b', 'c', 'd']) hook.now().set(value);
    });
    expect(hook.now().value).toBe('d');
    await expect.poll(hook.now).toMatchObject({ value: shown, saving: false });
    // `b` is sent right away, `c` waits and is replaced by `d` before its turn. A refusal of `b`
    // alone leaves no error, since `d` has taken its place.
    expect([sent, hook.now().error !== undefined]).toEqual([['b', 'd'], failing.includes('d')]);

    // `z` goes first because `a` was the loaded value from the start, and after two failures is
    // already on show.
    for (const loaded of ['z', 'a']) {
      hook.rerender(loaded);
      await expect.poll(() => hook.now().value).toBe(loaded);
    }
  },
);

test('useSaved keeps the changes of other fields, and takes back only the one that was refused', async () => {
  const sent: string[] = [];
  const hook = await renderHook((loaded: Record<string, boolean>) => useSaved(loaded, async () => {}), {});
  const change = (name: string) =>
    hook.now().set(
      { ...hook.now().value, [name]: true },
      {
        send: async () => {
          sent.push(name);
          if (name === 'b') throw new Error('refused');
        },
      },
    );
  // Each change is rendered before the next one spreads the value, so `c` is built on a value that
  // still contains `b`.
  for (const name of ['a', 'b', 'c']) flushSync(() => change(name));
  await expect.poll(hook.now).toMatchObject({ value: { a: true, c: true }, saving: false });
  // `toMatchObject` above would accept a leftover `b`, so its absence is checked separately.
  expect([sent, hook.now().value.b]).toEqual([['a', 'b', 'c'], undefined]);
});

test.each([
  ['shows a change that was made although its answer was lost', async () => 'b', 'b', false],
  ['rolls back what the server does not hold', async () => 'a', 'a', true],
  ['rolls back when the server can’t be asked', () => Promise.reject(new Error('down')), 'a', true],
])('useSaved %s', async (_, readAgain, value, fails) => {
  const lose = () => Promise.reject(new Error('lost'));
  const hook = await renderHook((loaded: string) => useSaved(loaded, lose, readAgain), 'a');
  flushSync(() => hook.now().set('b'));
  await expect.poll(hook.now).toMatchObject({ value, saving: false });
  // The error is that of the lost save, even where reading again failed with `down`.
  expect(hook.now().error?.message).toBe(fails ? 'lost' : undefined);
});

test('whoever has left is told what failed, unless the action is quiet', async () => {
  const tell = vi.fn();
  setLateFailures({ tell, retried() {} });
  for (const quiet of [false, true]) {
    const { calls, send } = requests<void>();
    const hook = await renderHook(() => useAction({ quiet }), undefined);
    const done = hook.now().run('revoke', () => send(), 'Old phone');
    hook.unmount();
    calls[0]?.reject(new Error('Refused'));
    await done;
  }
  // One call for two rounds: the quiet round told nothing.
  expect(tell.mock.calls).toEqual([[new Error('Refused'), expect.objectContaining({ tried: 'Old phone' })]]);
  setLateFailures({ tell() {}, retried() {} });
});

test('useObjectUrl revokes a URL when its blob is replaced, and on unmount', async () => {
  const hook = await renderHook(useObjectUrl, new Blob(['one']));
  const first = hook.now() ?? '';
  hook.rerender(new Blob(['two']));
  const second = hook.now() ?? '';
  // Reading the second blob shows that the replacement revoked only the first URL.
  expect(await (await fetch(second)).text()).toBe('two');
  await expect(fetch(first)).rejects.toThrow();
  hook.unmount();
  await expect(fetch(second)).rejects.toThrow();
});
