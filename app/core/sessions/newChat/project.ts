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

export type AgentsMdChoice = (typeof agentsMdChoices)[number]['value'];
