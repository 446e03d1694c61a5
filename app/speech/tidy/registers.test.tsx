/*
 * Checks the order and memory of a chat's registers through a small component that prints their
 * keys and, after a slash, the register to use. Each `draw` with a new key mounts that component
 * afresh, while the loaded registers outlive it in a shared store.
 */
import { expect, test, vi } from 'vitest';
import { readStored } from '~/lib/storage';
import { render } from '~/lib/testing/render';
import { chooseRegister, noteTidySent, useTidyIntents } from './registers';

const server = vi.hoisted(() => ({ fetchTidyIntents: vi.fn(), reportTidySent: vi.fn(async () => ({})) }));
vi.mock('~/core/api/speech/voiceInput', () => ({ fetchTidyIntents: server.fetchTidyIntents }));
vi.mock('~/core/api/server/reports', () => ({ reportTidySent: server.reportTidySent }));

function Registers() {
  const { intents, last } = useTidyIntents(true, 's1');
  return `${intents.map(({ key }) => key)}/${last}`;
}
const shown = () => expect.poll(() => document.body.textContent.trim());

test('a failed load is tried again; a choice comes first until a message is sent', async () => {
  const intents = ['plain', 'warm', 'firm'].map((key) => ({ key, label: key }));
  // The first mount meets this one failure and stores nothing, so the second mount asks again and
  // gets the answer below.
  server.fetchTidyIntents.mockRejectedValueOnce(new Error('down'));
  server.fetchTidyIntents.mockResolvedValue({ intents, default: 'plain', last: 'plain', draft: true });
  chooseRegister('s1', 'firm');
  const draw = await render(<Registers key="first" />);
  await draw(<Registers key="second" />);
  await shown().toBe('firm,plain,warm/firm');

  noteTidySent('s1', 'plain');
  noteTidySent('phone.1', 'warm');
  await draw(<Registers key="third" />);
  // Nothing follows the slash because "plain" is the default register.
  await shown().toBe('plain,firm,warm/');
  expect(readStored('mivora.tidy.chosen')).toBe('');
  expect(server.reportTidySent).toHaveBeenCalledExactlyOnceWith('s1', 'plain');
  // One failed and one good load: the third mount finds the registers stored.
  expect(server.fetchTidyIntents).toHaveBeenCalledTimes(2);
});
