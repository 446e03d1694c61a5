/*
 * Checks in which order layOut puts the cards of a group, with and without a server chooser, and
 * which sections matchSections finds for a query. The tests run on the app's real groups and
 * sections, so moving a section can break them.
 */
import { expect, test } from 'vitest';
import { type Translate, translate } from '~/i18n/runtime';
import { layOut, matchSections, settingsGroups, settingsSections } from './sections';

/**
 * Cards of links are opened up into their rows. The connection notes are dropped, since layOut
 * puts them in every view.
 */
function orderOf(id: string, severalServers: boolean): string[] {
  const { sections = [], hasChooser = false } = settingsGroups.find((group) => group.id === id) ?? {};
  return layOut(sections, severalServers && hasChooser)
    .flatMap((block) => ('links' in block ? block.links.map((link) => link.id) : block.id))
    .filter((shown) => shown !== 'connection-notes');
}

test.each([
  ['speech', ['speech-default', 'thinking', 'language']],
  ['music', ['balance']],
  ['chats', ['contacts', 'bridges', 'personas']],
  ['coding', ['connect-assistant', 'coding-agents', 'presets', 'projects']],
] as const)('below the server chooser of %s stands only what belongs to the chosen server', (group, below) => {
  const order = orderOf(group, true);
  expect(order.slice(order.indexOf('server-chooser') + 1)).toEqual(below);
  expect(orderOf(group, false)).not.toContain('server-chooser');
});

// Without a chooser, language keeps its place before voice. With one it moves below, which leaves
// voice right above the chooser.
test('the voice is set on all servers, so with several it stands before their chooser', () => {
  expect(orderOf('speech', false).slice(-3)).toEqual(['speed-reset', 'language', 'voice']);
  expect(orderOf('speech', true).slice(3, 7)).toEqual(['when-busy', 'speed-reset', 'voice', 'server-chooser']);
  expect(orderOf('display', true)).not.toContain('server-chooser');
});

// Case, accents, extra spaces and word order don't matter, and part of a word is enough: “siz”
// finds “size”.
test.each([
  ['size text', 'text-size'],
  ['  TÉXT   siz ', 'text-size'],
  ['offensive', 'check-what-i-said'],
])('“%s” finds %s', (query, id) => {
  const found = matchSections(translate as Translate, settingsSections, query).map((section) => section.id);
  expect(found).toContain(id);
  expect(found).not.toContain('tips');
});
