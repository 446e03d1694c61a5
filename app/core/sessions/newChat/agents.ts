import type { HarnessEntry } from '~/core/api/settings/agents';
import { agentLabel } from '~/core/sessions/harnesses';
import { deepestFolder } from './folders';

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
