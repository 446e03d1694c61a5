/*
 * Checks the order in which sections are laid out, with one server and with several, and which of
 * them a search finds. It runs on the real list of sections, so moving or renaming one there can
 * fail these tests.
 */
import { expect, test } from 'vitest';
import { type Translate, translate } from '~/i18n/runtime';
import type { GroupId } from './groups';
import { layOut, matchSections } from './sectionLayout';
import { settingsSections } from './sections';

/**
 * A block of links counts as the ids of its links. The notes are left out, as they are no section.
 */
function idsOf(sections: typeof settingsSections, group: GroupId | undefined, severalServers: boolean): string[] {
  return layOut(sections, group, severalServers)
    .flatMap((block) => ('links' in block ? block.links.map(({ id }) => id) : block.id))
    .filter((id) => id !== 'connection-notes');
}

const orderOf = (group: GroupId, severalServers: boolean) =>
  idsOf(
    settingsSections.filter((section) => section.group === group),
    group,
    severalServers,
  );

test.each([false, true])(
  'a search gives every section one place, and the chooser none (several servers: %s)',
  (several) => {
    // Both sides are sorted, so the order is free, but a section that is lost or doubled fails, as
    // does an added chooser.
    expect(idsOf(settingsSections, undefined, several).sort()).toEqual(settingsSections.map(({ id }) => id).sort());
  },
);

test('the server chooser stands before the sections that it governs', () => {
  expect(orderOf('speech', false).slice(-3)).toEqual(['speed-reset', 'language', 'voice']);
  // Places 3 to 6: `voice`, the last one with a single server, now stands ahead of the chooser.
  expect(orderOf('speech', true).slice(3, 7)).toEqual(['when-busy', 'voice', 'server-chooser', 'speech-default']);
  expect(orderOf('coding', true).slice(0, 2)).toEqual(['server-chooser', 'connect-assistant']);
  expect(orderOf('coding', false)).not.toContain('server-chooser');
  expect(orderOf('display', true)).not.toContain('server-chooser');
});

// Word order, case, accents, extra spaces and an unfinished word make no difference.
test.each([
  ['size text', 'text-size'],
  ['  TÉXT   siz ', 'text-size'],
  ['offensive', 'check-what-i-said'],
])('“%s” finds %s', (query, id) => {
  // `tips` must stay out, or a search that lets everything through would pass.
  const found = matchSections(translate as Translate, settingsSections, query).map((section) => section.id);
  expect(found).toContain(id);
  expect(found).not.toContain('tips');
});
