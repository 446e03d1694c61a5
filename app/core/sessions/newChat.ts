import type { HarnessEntry } from '~/core/api/settings/harnesses';
import type { PersonaScopeEntry } from '~/core/api/settings/presets';
import { agentLabel } from '~/core/model/harnesses';
import { highestFirst } from '~/lib/data/lists';
import { withoutEnd } from '~/lib/text';

const withSlash = (path: string) => `${withoutEnd(path, '/')}/`;

/** The longest of the paths that is the folder itself or one of its parents. Trailing slashes don't count. */
export function deepestFolder(paths: string[], folder: string): string | undefined {
  if (!folder) return undefined;
  const containing = paths.filter((path) => path && withSlash(folder).startsWith(withSlash(path)));
  return highestFirst(containing, (path) => withSlash(path).length)[0];
}

/** The agents that a new chat can be started with, in the order in which they are offered. */
export const newChatAgents = ['claude', 'codex', 'pi', 'hermes', 'opencode', 'antigravity', 'grok', 'quick'];

export const newChatAgentLabel = (agent: string) => (agent === 'quick' ? 'Quick chat' : agentLabel(agent));

/** An agent's name as a program that is installed. */
export const agentDisplayName = (agent: string) => (agent === 'claude' ? 'Claude Code' : newChatAgentLabel(agent));

/** The entry of one login of an agent; without a login, of its default one. */
export const harnessEntry = (harnesses: HarnessEntry[], name: string, login = '') =>
  harnesses.find((entry) => entry.name === name && entry.profile === login);

/** An agent's logins other than the default one. */
export const harnessProfiles = (harnesses: HarnessEntry[], name: string) =>
  harnesses.filter((entry) => entry.name === name && entry.profile);

/** Whether an entry is installed and not signed out. */
export const canAnswer = (entry: HarnessEntry | undefined) => entry?.present === true && entry.auth !== 'out';

const isUsableAgent = (harnesses: HarnessEntry[], name: string) => canAnswer(harnessEntry(harnesses, name));

/** The agent itself if it is usable; else opencode, which needs no sign-in; else the first usable one. */
export const pickUsableAgent = (harnesses: HarnessEntry[], agent: string) =>
  [agent, 'opencode', ...newChatAgents].find((name) => isUsableAgent(harnesses, name)) ?? agent;

/** The server's default agent in a folder: that of the nearest configured folder, else the general one. */
export function agentForFolder(setting: { effective: string; folders: Record<string, string> }, folder: string) {
  const nearest = deepestFolder(Object.keys(setting.folders), folder);
  return (nearest && setting.folders[nearest]) || setting.effective;
}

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

export const maxProjectNameLength = 64;

/** Whether a new project's folder can have this name. */
export const isProjectName = (name: string) =>
  /^[A-Za-z0-9][\w.-]*$/.test(name) && name.length <= maxProjectNameLength && !name.endsWith('.git');

/** What a new project's AGENTS.md starts as. */
export const agentsMdChoices = [
  { value: 'none', label: 'newChat.agentsMdNone' },
  { value: 'starter', label: 'newChat.agentsMdStarter' },
  { value: 'draft', label: 'newChat.agentsMdDraft' },
] as const;
