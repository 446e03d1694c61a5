import type { PersonaScopeEntry } from '~/core/api/settings/presets';

/** Whether a persona or role may be used with an agent. One without a scope may be used with all. */
export const allowsAgent = (scope: PersonaScopeEntry | undefined, agent: string) =>
  scope?.agents?.includes(agent) ?? true;

function globPattern(glob: string): RegExp {
  const literal = glob.replace(/[\\^$.+()[\]{}|]/g, '\\$&');
  return new RegExp(`^${literal.replace(/\*+/g, '.*').replaceAll('?', '.')}$`, 's');
}

/** Whether a whole model id matches one of the patterns, in which "*" is any run of characters and "?" is one. */
export const matchesTrustedModel = (model: string, patterns: string[]) =>
  model !== '' && patterns.some((pattern) => globPattern(pattern).test(model));
