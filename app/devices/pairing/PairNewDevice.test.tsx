/*
 * Runs the pairing form in a real browser against spied API modules, and checks the moments where
 * timing matters: cancelling while a request is under way, a newcomer turning up in the list, and
 * an answer held back until the server's time is known. The last tests draw the code box alone and
 * follow its caret. Shared defaults are set before each test, which then overrides what it needs.
 */
import { MemoryRouter } from 'react-router';
import { beforeEach, expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { askServerTime, type DeviceEntry, fetchDeviceRules, fetchDevices } from '~/core/api/devices/devices';
import {
  approvePairRequest,
  fetchPairRequest,
  fetchPairRequests,
  makePairCode,
  type PairCode,
} from '~/core/api/devices/pairRequests';
import { useFeatures } from '~/core/net/features/featureHooks';
import { normalizeFeatures, refreshFeaturesOf } from '~/core/net/features/features';
import { useDevices } from '~/devices/list/useDevices';
import { render } from '~/lib/testing/render';
import { answerRelayRequest, findRelayRequest } from '~/shell/pairing/relay/relay';
import { PairNewDeviceSections, usePairNewDevice } from './PairNewDevice';
import { FindCodeForm } from './pairFields';

// With `spy`, the modules keep their real code, so whatever a test does not mock still runs as
// usual.
vi.mock('~/core/api/devices/devices', { spy: true });
vi.mock('~/core/api/devices/pairRequests', { spy: true });
vi.mock('~/core/net/features/featureHooks', { spy: true });
vi.mock('~/core/net/features/features', { spy: true });
vi.mock('~/shell/pairing/relay/relay', { spy: true });

const onPaired = vi.fn();

function Sections() {
  const devices = useDevices();
  const pairing = usePairNewDevice(devices, onPaired);
  // Nothing is drawn until the list has loaded, so the first click in a test waits for that.
  if (!devices.list.data) return null;
  return <PairNewDeviceSections devices={devices} pairing={pairing} selecting={false} onSelect={() => {}} />;
}

const open = () =>
  render(
    <MemoryRouter>
      <Sections />
    </MemoryRouter>,
  );
const codeFor = (name: string): PairCode => ({ code: 'ABCD', name, expires: 0, links: { app: '' }, server: undefined });
/**
 * Without `exact`, "Pair" would match "Pair a device" too.
 */
const key = (name: string) => page.getByRole('button', { name, exact: true }).first();

beforeEach(() => {
  // This clears the recorded calls, which the counts below rely on, but not the implementations.
  // Those are therefore set again here.
  vi.clearAllMocks();
  vi.mocked(fetchDevices).mockResolvedValue({ devices: [], self: '', scope_choices: [] });
  vi.mocked(fetchDeviceRules).mockRejectedValue(new Error('none'));
  vi.mocked(fetchPairRequests).mockResolvedValue({ requests: [] });
  vi.mocked(refreshFeaturesOf).mockResolvedValue();
  vi.mocked(useFeatures).mockReturnValue(normalizeFeatures({ device_limits: true }));
  vi.mocked(askServerTime).mockResolvedValue({});
});

test('whoever cancels while a code is being made can ask for another one at once', async () => {
  // This promise settles only by being aborted, so the first code is still being made when
  // "Cancel" is clicked.
  vi.mocked(makePairCode).mockImplementation(
    (_, { signal }) => new Promise((_, reject) => signal?.addEventListener('abort', () => reject(signal.reason))),
  );
  await open();
  const [name, get] = [page.getByRole('textbox', { name: 'Name of the new device' }), key('Get a code')];
  await key('Pair a device').click();
  await name.fill('Tablet');
  await get.click();
  await expect.poll(() => vi.mocked(makePairCode).mock.calls.length).toBe(1);
  await key('Cancel').click();
  await key('Pair a device').click();
  await name.fill('TV');
  await get.click();
  // The name tells the second request from the first, which asked for "Tablet".
  await expect.poll(() => vi.mocked(makePairCode).mock.lastCall?.[0].device).toBe('TV');
});

test('a code waits until the list shows a new device, whatever that is called', async () => {
  const listDevices = (...names: string[]) => {
    const devices = names.map((name) => ({ id: name, name }) as DeviceEntry);
    vi.mocked(fetchDevices).mockResolvedValue({ devices, self: '', scope_choices: [] });
  };
  listDevices('Phone');
  // The newcomer joins while the code is being made. It is called "Den" although the code is for
  // "TV", so a match by name would miss it.
  vi.mocked(makePairCode).mockImplementation(async () => {
    listDevices('Phone', 'Den');
    return codeFor('TV');
  });
  await open();
  await key('Pair a device').click();
  await page.getByRole('textbox', { name: 'Name of the new device' }).fill('TV');
  await key('Get a code').click();
  await expect.poll(() => onPaired.mock.calls).toEqual([['Den']]);
});

const tv = { id: 'tv', name: 'TV' };
const asked = { ...tv, kind: 'tv', platform: '', from_ip: '', code: '', suggested_role: '', asked_at: 0 };

// The last column counts the calls that let the TV in. Only cancelling takes back an answer that
// is still waiting; moving on or leaving lets it go out.
test.each([
  ['the relay', 'cancels', 0],
  ['the relay', 'goes on to “Pair a device”', 1],
  ['the relay', 'leaves the page', 1],
  ['the server', 'cancels', 0],
  ['the server', 'leaves the page', 1],
])('whoever lets in a TV that has asked %s, and then %s, lets in %i', async (holder, next, count) => {
  const isRelay = holder === 'the relay';
  // For the relay's rows the server answers without a request, which leaves the TV to
  // `findRelayRequest`.
  vi.mocked(fetchPairRequest).mockResolvedValue({ request: isRelay ? undefined : { ...asked, status: 'pending' } });
  vi.mocked(findRelayRequest).mockResolvedValue({ ...tv, pub: 'AAAA', created: 0, isProven: true });
  vi.mocked(makePairCode).mockResolvedValue(codeFor('TV'));
  vi.mocked(answerRelayRequest).mockResolvedValue();
  vi.mocked(approvePairRequest).mockResolvedValue({});
  let tellTime = () => {};
  // The promise stays open until `tellTime` is called. That holds the answer between the click on
  // "Pair" and the call that lets the TV in, and the row's next step happens in this gap.
  vi.mocked(askServerTime).mockReturnValue(new Promise((resolve) => (tellTime = () => resolve({}))));
  const draw = await open();
  // The relay's TV is asked about in the list of requests, and the server's in the form, where “Cancel” stands twice.
  if (!isRelay) await key('Pair a device').click();
  await page.getByRole('textbox', { name: 'Code shown on the new device' }).fill('K7Q2MX');
  await key('Find').click();
  await key('Pair').click();
  // The click must have got as far as asking for the time, or the next step would come too early
  // to test anything.
  await expect.poll(() => vi.mocked(askServerTime).mock.calls.length).toBe(1);
  if (next === 'cancels') await key('Cancel').click();
  else if (next === 'leaves the page') await draw(null);
  else await key('Pair a device').click();
  await expect.element(key('Pair')).not.toBeInTheDocument();

  tellTime();
  // A count of 0 would pass at once, so a late call gets 50 ms to show up.
  await new Promise((done) => setTimeout(done, 50));
  const letIn = isRelay ? answerRelayRequest : approvePairRequest;
  expect(letIn).toHaveBeenCalledTimes(count);
});

/**
 * Imitates an input method: each text replaces the one being composed, and the last is then
 * inserted for good. Plain key presses would not go through a composition.
 */
const compose = async (...words: string[]) => {
  for (const text of words) {
    await cdp().send('Input.imeSetComposition', { text, selectionStart: text.length, selectionEnd: text.length });
  }
  await cdp().send('Input.insertText', { text: words.at(-1) ?? '' });
};

// The bar in the last column marks the caret. In the first row "K8Q-2MX" has its caret after the
// 8; Backspace removes the 8, and typing 7 gives "K7|Q-2MX". In both hyphen rows three deleting
// strokes remove only two letters, as one is spent on the hyphen: Backspace takes 2 and Q, Delete
// takes Q and M.
test.each([
  ['a wrong letter', 'K8Q2MX', 2, '{Backspace}7', 'K7|Q-2MX'],
  ['small letters', 'KMX', 1, '7q2', 'K7Q-2|MX'],
  ['letters of an input method', 'KMX', 1, ['７', '７ｑ', '７ｑ２'], 'K7Q-2|MX'],
  ['Backspace across the hyphen', 'K7Q2MX', 5, '{Backspace}{Backspace}{Backspace}', 'K7|M-X'],
  ['Delete across the hyphen', 'K7Q2MX', 2, '{Delete}{ArrowRight}{Delete}{Delete}', 'K72-|X'],
])('the caret stays where a code is corrected: %s', async (_, typed, caret, keys, corrected) => {
  await render(<FindCodeForm busy={false} onFind={async () => true} />);
  const field = page.getByRole('textbox');
  await field.fill(typed);
  const box = field.element() as HTMLInputElement;
  // The caret is counted in the formatted text, hyphen included, so 5 in "K7Q-2MX" is just after
  // the 2.
  box.setSelectionRange(caret, caret);
  await (typeof keys === 'string' ? userEvent.keyboard(keys) : compose(...keys));
  // Text and caret are read as one string, so a right code with a misplaced caret fails as well.
  const shown = () => `${box.value.slice(0, box.selectionStart ?? 0)}|${box.value.slice(box.selectionStart ?? 0)}`;
  await expect.poll(shown).toBe(corrected);
});
