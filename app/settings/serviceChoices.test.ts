/*
 * Checks which address homeChoices selects and how many servers it offers, and that
 * homeChoiceSaver drops an answer that comes too late.
 */
import { expect, test, vi } from 'vitest';
import { setServiceServer, storeServicesRegistry } from '~/core/net/routing/services';
import { homeChoiceSaver, homeChoices } from './serviceChoices';

vi.mock('~/core/net/routing/services', () => ({ setServiceServer: vi.fn(), storeServicesRegistry: vi.fn() }));

const at = (base: string) => ({ base, server_id: '', name: '' });
const home = { ...at('https://home'), this: true };
const registry = { this: home, choices: [home, { ...at('https://boat'), this: false }], services: [] };

// Without a server, the choice marked as this wins. Another spelling gives the listed address, and
// an unlisted server joins the two as a third.
test.each([
  [undefined, 'https://home', 2],
  ['https://BOAT/', 'https://boat', 2],
  ['https://shed', 'https://shed', 3],
])('a service at %s selects %s among %i servers', (base, chosen, count) => {
  const service = { id: 'music', label: '', routes: [], allowed: true, server: base ? at(base) : undefined };
  expect(homeChoices(registry, service)).toMatchObject({ chosen, offered: { length: count } });
});

test('a late answer to an older save is not stored', async () => {
  let answerFirst = () => {};
  vi.mocked(setServiceServer)
    .mockReturnValueOnce(
      new Promise((resolve) => {
        answerFirst = () => resolve({ turn: 1 });
      }),
    )
    .mockResolvedValueOnce({ turn: 2 });
  // Both saves must share one saver, as each saver keeps its own order, whatever the service.
  const save = homeChoiceSaver();
  const first = save(home.base, 'music', home);
  await save(home.base, 'maps', home);
  // Turn 2 is stored by now, so turn 1 arrives last although it was asked for first.
  answerFirst();
  await first;
  expect(storeServicesRegistry).toHaveBeenCalledExactlyOnceWith(home.base, { turn: 2 });
});
