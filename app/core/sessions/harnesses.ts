import { own } from '~/lib/data/records';
/** The coding agents and other makers of conversations, by the names that users know. */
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

/** What an agent is called on the screen. */
export const agentLabel = (agent: string) => own(harnessNames, agent) ?? agent;
