/*
 * Checks how a setting shows a change before it is answered, and what remains of it after a
 * refusal, a missing answer, a change of server or the closing of its page. The small switch
 * components put the hooks' value and error into the text of the page, and the tests read that
 * text. The calls that save are promises the tests settle by hand, so each state in between can be
 * seen. Where several calls wait, a test must first see that the next one has begun, and only then
 * answer it.
 */
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { setLateFailures } from '~/lib/async/lateFailure';
import { toggled } from '~/lib/data/lists';
import { render } from '~/lib/testing/render';
import { usePhoneSetting, useSetting } from './useSetting';

const refuse = () => Promise.reject(new Error('Notifications are blocked'));

function Switch({ read, send }: { read: () => Promise<string>; send: () => Promise<string | null> }) {
  const { value, change, error } = usePhoneSetting(read);
  return (
    <button type="button" onClick={() => change('on', send)}>
      {value} {error}
    </button>
  );
}

// The two entries of `held` are what the phone says at first and after the call. In the second
// case the call fails, but the phone then says 'on', which differs from the 'off' before it, so
// the change counts as made and no error shows.
test.each([
  ['refuses', ['off', 'off'], refuse, 'off Notifications are blocked'],
  ['makes although the call failed', ['off', 'on'], refuse, 'on'],
  ['gives no answer to', ['off', 'off'], async () => null, 'off'],
])('a change that the phone %s', async (_case, held, send, shown) => {
  await render(<Switch read={async () => held.shift() ?? ''} send={send} />);
  await expect.element(page.getByRole('button')).toHaveTextContent('off');
  await page.getByRole('button').click();
  // Anchored at both ends, because a plain 'off' would also match 'off Notifications are blocked'.
  await expect.element(page.getByRole('button')).toHaveTextContent(new RegExp(`^${shown}$`));
  // One answer went to the first load and one to the question after the call. An entry left over
  // would mean that the phone was not asked again.
  expect(held).toEqual([]);
});

/**
 * Its change is never answered, so it is still being saved when the server switches.
 */
function ServerSwitch({ server }: { server: string }) {
  const { value, change, saving } = useSetting(async () => `${server} off`, server);
  return (
    <button type="button" onClick={() => change(`${server} on`, () => new Promise(() => {}))}>
      {value} {saving && 'saving'}
    </button>
  );
}

/**
 * The name 'letters' lets changes that wait show in a newly opened copy. Each button passes its
 * letter as the field, so that no change replaces the waiting one of another letter.
 */
function Switches({ held, send }: { held: string[]; send: (name: string) => Promise<string[]> }) {
  const { value = [], change, error } = useSetting(async () => [...held], 'Workbench', 'letters');
  return (
    <>
      {['a', 'b', 'c'].map((name) => (
        <button
          key={name}
          type="button"
          onClick={() =>
            change(
              (now) => toggled(now, name),
              () => send(name),
              name,
            )
          }
        >
          {name}
        </button>
      ))}
      <p role="status">
        {value} {error}
      </p>
    </>
  );
}

test('switches that are pressed in one go are all sent, and only the refused one goes back', async () => {
  const held: string[] = [];
  // Each call of `send` puts its own resolver here, so `answer` settles the newest call.
  let answer = () => {};
  const send = vi.fn(async (name: string) => {
    await new Promise<void>((resolve) => (answer = resolve));
    if (name === 'b') throw new Error('HTTP 403');
    held.push(name);
    return [...held];
  });
  await render(<Switches held={held} send={send} />);
  const status = page.getByRole('status');
  for (const name of ['a', 'b', 'c']) await page.getByRole('button', { name }).click();
  // Nothing has been answered yet and `held` is still empty: the three letters come from the
  // waiting changes alone.
  await expect.element(status).toHaveTextContent(/^abc$/);
  // The calls go out one after the other. The poll waits for the next one, as answering too early
  // would resolve a call that is already settled. The first makes `held` ['a'], the second throws,
  // and the third makes it ['a', 'c'].
  for (const count of [1, 2, 3]) {
    await expect.poll(() => send.mock.calls.length).toBe(count);
    answer();
  }
  await expect.element(status).toHaveTextContent('ac HTTP 403');
});

test('a page that is opened again while its changes are on their way shows them at once', async () => {
  const held: string[] = [];
  const answers: (() => void)[] = [];
  const send = async (name: string) => {
    await new Promise<void>((resolve) => answers.push(resolve));
    held.push(name);
    return [...held];
  };
  const draw = await render(<Switches held={held} send={send} />);
  for (const name of ['a', 'b']) await page.getByRole('button', { name }).click();
  // Takes the page away with both changes unanswered. The copy drawn next reads an empty `held`,
  // so the 'ab' it shows must come from the changes on their way.
  await draw(null);
  await draw(<Switches held={held} send={send} />);
  await expect.element(page.getByRole('status')).toHaveTextContent('ab');
  for (const count of [1, 2]) {
    await expect.poll(() => answers.length).toBe(count);
    answers.at(-1)?.();
  }
  await expect.element(page.getByRole('status')).toHaveTextContent('ab');
});

test('what is being saved for one server is not shown as another one’s', async () => {
  const draw = await render(<ServerSwitch server="Boathouse" />);
  const button = page.getByRole('button');
  await expect.element(button).toHaveTextContent('Boathouse off');
  await button.click();
  await expect.element(button).toHaveTextContent('Boathouse on saving');
  await draw(<ServerSwitch server="Workbench" />);
  // Anchored, so that a leftover 'saving' of the other server fails the test.
  await expect.element(button).toHaveTextContent(/^Workbench off$/);
});

test('a refusal is told once if the page shows another of its groups by then, or has gone', async () => {
  const tell = vi.fn();
  setLateFailures({ tell: (failure, { path }) => tell(failure.message, path), retried() {} });
  // Read before the test moves on, since a late failure must name the place where the change was
  // made, not the one that shows by then.
  const group = location.pathname + location.search;
  // Set anew by each call of `send`, so it has to be called after `press`, not kept from an
  // earlier round.
  let refuse = () => {};
  const send = () => new Promise<never>((_, reject) => (refuse = () => reject(new Error('HTTP 403'))));
  const press = async () => {
    await page.getByRole('button').click();
    await expect.element(page.getByRole('button')).toHaveTextContent('on');
  };
  const draw = await render(<Switch read={async () => 'off'} send={send} />);
  await press();
  refuse();
  await expect.element(page.getByRole('button')).toHaveTextContent('off HTTP 403');
  expect(tell).not.toHaveBeenCalled();

  // The second round changes the path while the component stays mounted, so its own row no longer
  // counts as the place to tell of the failure.
  await press();
  history.pushState(null, '', '/settings');
  refuse();
  await expect.poll(() => tell.mock.calls).toEqual([['HTTP 403', group]]);
  history.back();
  await expect.poll(() => location.pathname + location.search).toBe(group);

  // The path is the old one again. This time it is the unmounting that makes the refusal a late
  // one.
  await press();
  await draw(null);
  refuse();
  await expect.poll(() => tell.mock.calls.length).toBe(2);
  // The handler is shared by the whole module, so a silent one replaces it for whatever runs
  // afterwards.
  setLateFailures({ tell() {}, retried() {} });
});
