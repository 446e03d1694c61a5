/*
 * Checks that `ChatsSpaces` can name a chosen project that is missing from the list's spaces, and
 * can link to its folder. The list goes through the real schema first, and the router is there for
 * the link.
 */
import { MemoryRouter } from 'react-router';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { targetsList } from '~/core/sessions/reads/listAnswers';
import { defaultChatsView } from '~/sessions/chats/chatsView';
import { render } from '~/shell/ui/render';
import { ChatsSpaces } from './ChatsSpaces';

test('a project that the server lists only by its checkout is named, and a new chat starts in it', async () => {
  const list = v.parse(targetsList, {
    sessions: [],
    places: [{ name: 'harbour', path: '/work/harbour' }],
    spaces: [{ id: 'project:harbour-fix', kind: 'project', name: 'harbour-fix' }],
    project_checkouts: { 'harbour-fix': { of: 'harbour', how: 'worktree' } },
  });
  // Only `harbour-fix` is among the spaces; its checkout entry says that it belongs to `harbour`.
  const view = { ...defaultChatsView, spaces: ['project:harbour'] };
  await render(
    <MemoryRouter>
      <ChatsSpaces list={list} states={{}} view={view} leave={() => {}} />
    </MemoryRouter>,
  );
  await expect.element(page.getByRole('button', { name: 'harbour', exact: true })).toBeVisible();
  // The folder comes from `places`, with its slashes encoded for the query.
  await expect.element(page.getByTestId('menu-new-chat')).toHaveAttribute('href', '/new?cwd=%2Fwork%2Fharbour');
});
