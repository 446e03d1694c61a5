import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from '~/lib/testing/render';
import { usePhoneSetting } from './useSetting';

const refuse = () => Promise.reject(new Error('Notifications are blocked'));

function Switch({ read, send }: { read: () => Promise<string>; send: () => Promise<string | null> }) {
  const { value, change, error } = usePhoneSetting(read);
  return (
    <button type="button" onClick={() => change('on', send)}>
      {value} {error}
    </button>
  );
}

test.each([
  ['refuses', ['off', 'off'], refuse, 'off Notifications are blocked'],
  ['makes although the call failed', ['off', 'on'], refuse, 'on'],
  ['gives no answer to', ['off', 'off'], async () => null, 'off'],
])('a change that the phone %s', async (_case, held, send, shown) => {
  await render(<Switch read={async () => held.shift() ?? ''} send={send} />);
  await expect.element(page.getByRole('button')).toHaveTextContent('off');
  await page.getByRole('button').click();
  await expect.element(page.getByRole('button')).toHaveTextContent(new RegExp(`^${shown}$`));
  expect(held).toEqual([]);
});
