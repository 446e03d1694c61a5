import { own } from '~/lib/data/records';
/** Display names of the coding agents and other conversation sources. */
export const harnessNames: Readonly<Record<string, string>> = {
  claude: 'Claude',
  codex: 'Codex',
  pi: 'pi',
  hermes: 'Hermes',
  opencode: 'opencode',
  gemini: 'Gemini',
  antigravity: 'Antigravity',
  grok: 'Grok',
  matrix: 'Matrix',
  quick: 'Quick',
};

/** In menu order. */
export const harnessIds = Object.keys(harnessNames);

/** Those that write code, in menu order: neither people nor the app itself. */
export const codingAgents = harnessIds.filter((id) => id !== 'matrix' && id !== 'quick');

/** What an agent is called on the screen. */
export const agentLabel = (agent: string) => own(harnessNames, agent) ?? agent;
