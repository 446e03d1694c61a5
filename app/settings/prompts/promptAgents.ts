import { agentLabel } from '~/core/sessions/harnesses';

const namedAgents = ['claude', 'pi', 'codex', 'opencode', 'hermes'];

export const promptAgentLabel = (agent: string) => (namedAgents.includes(agent) ? agentLabel(agent) : agent);

/** The agent that personas are rendered for until the user picks another. */
export const firstAgent = (agents: string[]) => (agents.includes('claude') ? 'claude' : (agents[0] ?? 'claude'));
