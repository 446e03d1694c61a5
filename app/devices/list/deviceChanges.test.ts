/*
 * Checks that changes to a device's lists start from what the server lists now and not from what
 * the page first read. `open` sets up a server whose listing the test can alter between two
 * changes, as another device would do. Its bare acknowledgements name no devices, so whatever
 * shows afterwards comes from the listing and from the changes noted here.
 */
import { expect, test, vi } from 'vitest';
import { home, pairedWithBoth, startCore } from '~/core/net/testCore';

/**
 * The tv comes first because `open` reads the device under test as the first entry of the list.
 */
const names = ['tv', 'phone', 'laptop', 'radio'];

/** A server that only acknowledges, and lists the devices as the test says. */
async function open(listed: { pause_for?: string[]; scope?: { projects: string[] } | null }) {
  const { sent } = await startCore(pairedWithBoth(), ({ method }) => {
    // `listed` is read anew on each request, so assigning to its fields in a test changes the next
    // answer. For the other devices the spread of false adds nothing.
    const devices = names.map((id) => ({ id, name: id, ...(id === 'tv' && listed) }));
    return method === 'POST' ? {} : { devices };
  });
  const { deviceChanges } = await import('./deviceChanges');
  const { readDevices, withChanges } = await import('./changedDevices');
  // Reads the list and lays the noted changes over it, which is what the page would show.
  const tv = async () => withChanges(home, await readDevices(home)).devices[0];
  const reload = vi.fn();
  const deps = {
    list: { reload },
    action: { run: (_: string, job: () => Promise<void>) => job() },
    self: '',
    server: home,
  };
  const device = await tv();
  const changes = deviceChanges(deps as never, device as never);
  // Leaves out the requests that read the list, so that just the saved changes are compared.
  const posted = () => sent.filter(({ method, path }) => method === 'POST' && path.startsWith('/devices/'));
  return { tv, reload, changes, posted };
}

test('devices that are ticked within seconds are all saved, also one that was ticked elsewhere, though the list is behind', async () => {
  const listed = { pause_for: ['phone'] };
  const { changes, posted, tv } = await open(listed);
  // The first save adds laptop to phone. Then radio is ticked elsewhere, and the server's list
  // still lacks laptop. Unticking phone has to keep both radio from the server and laptop from the
  // change noted here, which gives radio and laptop.
  await changes.pause(true, { id: 'laptop', on: true });
  listed.pause_for = ['phone', 'radio'];
  await changes.pause(true, { id: 'phone', on: false });
  expect(posted().map(({ body }) => (body as { for: string[] }).for)).toEqual([
    ['phone', 'laptop'],
    ['radio', 'laptop'],
  ]);
  expect((await tv())?.pause_for).toEqual(['radio', 'laptop']);
});

test('a device never loses its last project, which a server may take for all', async () => {
  const listed = { scope: { projects: ['sea', 'pier'] } };
  const { changes, posted, reload } = await open(listed);
  // The page still knows sea and pier, but sea has since been removed elsewhere. Unticking pier
  // would leave no project, so nothing is posted and the list is reloaded once instead.
  listed.scope = { projects: ['pier'] };
  await changes.scope({ id: 'pier', on: false });
  expect([posted(), reload.mock.calls.length]).toEqual([[], 1]);
});
