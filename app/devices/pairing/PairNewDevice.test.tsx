import { MemoryRouter } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { askServerTime, fetchDeviceRules, fetchDevices } from '~/core/api/devices/devices';
import { fetchPairRequests, makePairCode, type PairCode } from '~/core/api/devices/pairRequests';
import { useDevices } from '~/devices/list/useDevices';
import { render } from '~/lib/testing/render';
import { PairNewDeviceSections, usePairNewDevice } from './PairNewDevice';

vi.mock('~/core/api/devices/devices', { spy: true });
vi.mock('~/core/api/devices/pairRequests', { spy: true });

function Sections() {
  const devices = useDevices();
  const pairing = usePairNewDevice(devices, () => {});
  if (!devices.list.data) return null;
  return <PairNewDeviceSections devices={devices} pairing={pairing} selecting={false} onSelect={() => {}} />;
}

test('a code whose form was cancelled doesn’t show in the next form, which may let in with other rights', async () => {
  vi.mocked(fetchDevices).mockResolvedValue({ devices: [], self: '', scope_choices: [] });
  vi.mocked(fetchDeviceRules).mockRejectedValue(new Error('none'));
  vi.mocked(fetchPairRequests).mockResolvedValue({ requests: [] });
  vi.mocked(askServerTime).mockResolvedValue({});
  let answer = (_: PairCode) => {};
  vi.mocked(makePairCode).mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await render(
    <MemoryRouter>
      <Sections />
    </MemoryRouter>,
  );
  const [open, name, get] = [
    page.getByRole('button', { name: 'Pair a device' }),
    page.getByRole('textbox', { name: 'Name of the new device' }),
    page.getByRole('button', { name: 'Get a code' }),
  ];
  await open.click();
  await name.fill('Tablet');
  await get.click();
  await expect.poll(() => vi.mocked(makePairCode).mock.calls.length).toBe(1);
  await page.getByRole('button', { name: 'Cancel' }).first().click();
  await open.click();
  answer({ code: 'ABCD', name: 'Tablet', expires: 0, links: { app: '' }, server: undefined });
  await name.fill('TV');
  await expect.element(get).toBeEnabled();
});
