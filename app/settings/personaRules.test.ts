/*
 * Checks that “every agent” and “no project” are saved as null when no list of the host stands
 * behind them, and are spelled out when one does, because null would bring that list back.
 */
import { expect, test } from 'vitest';
import type { PersonaScope } from '~/core/api/settings/presets';
import { scopeToSave } from './personaRules';

test.each([
  ['nobody else sets a list', {}, null, null],
  ['only the user has set one', { user: { agents: ['pi'], projects: ['tides'] } }, null, null],
  [
    'the host sets them',
    { local: { agents: ['pi'], projects: ['tides'] } },
    expect.arrayContaining(['claude', 'quick']),
    [],
  ],
])('every agent and no project, where %s', (_, persona, agents, projects) => {
  // Every layer exists in each case, but only those named in it hold an entry for ada.
  const layers = Object.fromEntries(
    ['user', 'local', 'default'].map((name) => [
      name,
      { persona: name in persona ? { ada: persona[name as never] } : {} },
    ]),
  );
  const scope = { layers, scope: {}, trusted_models: [], private_mode: false } as unknown as PersonaScope;
  expect(scopeToSave(scope, 'ada', { agents: null, projects: [] })).toEqual({ agents, projects });
});
