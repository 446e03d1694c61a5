/*
 * Checks the spaces sheet in a browser page: an unticked row stays in sight under a hiding filter,
 * and a search reaches past the open tab. A small stateful parent holds the choice, since the
 * sheet only reports changes through onChange.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from '~/shell/ui/render';
import { SpacesSheet } from './SpacesSheet';
import type { SpaceChip } from './spaces';

const chip = (kind: string, name: string, total: number): SpaceChip => ({
  space: { id: name, kind, name },
  tally: { approval: 0, working: 0, waiting: 0, unread: 0, total },
});
const chips = [
  chip('inbox', 'Inbox', 1),
  chip('group', 'Family', 2),
  chip('group', 'Empty', 0),
  chip('project', 'Harbour', 3),
];

function Choosing() {
  const [chosen, setChosen] = useState<string[]>(['Empty']);
  return <SpacesSheet chips={chips} chosen={chosen} onChange={setChosen} onClose={() => {}} />;
}

/**
 * Only the start has to match, because the counts inside the label follow the name in the
 * accessible name.
 */
const box = (name: string) => page.getByRole('checkbox', { name: new RegExp(`^${name}`) });

test('a space that was just ticked or unticked stays in the list', async () => {
  await render(<Choosing />);
  await page.getByRole('button', { name: 'Filter spaces' }).click();
  await box('Hide empty groups').click();
  await box('Empty').click();
  await expect.element(box('Empty')).not.toBeChecked();
  await expect.element(page.getByRole('button', { name: 'Clear', exact: true })).toBeDisabled();
});

test('typing finds a space of the other kind', async () => {
  await render(<Choosing />);
  // The chosen "Empty" is a group, so the sheet opens on the groups and the project is not
  // rendered yet.
  await expect.element(box('Harbour')).not.toBeInTheDocument();
  await page.getByRole('searchbox').click();
  await userEvent.keyboard('har');
  await expect.element(box('Harbour')).toBeInTheDocument();
  await userEvent.keyboard('x');
  await expect.element(page.getByText('No space by that name')).toBeInTheDocument();
});
