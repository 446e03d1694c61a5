import type { Preset } from '~/core/api/settings/presets';
import { agentLabel } from '~/core/model/harnesses';
import type { Translate } from '~/i18n/runtime';
import { sameJson } from '~/lib/data/records';
import { dotted } from '~/lib/text';

/** The agents that a preset can name. */
export const presetAgents = ['claude', 'codex', 'pi', 'hermes', 'opencode'];

export const blankPreset: Preset = {
  name: '',
  agent: '',
  profile: '',
  model: '',
  plan: false,
  persona: '',
  role: '',
  agents_md: '',
  prompt: '',
};

/** The name under which the changes to a preset are kept until they are saved. */
export const presetForm = (name: string) => `preset:${name}`;

/** What a preset chooses, in one line. */
export function presetSummary(t: Translate, { agent, profile, model, plan, persona, role }: Preset): string {
  const agentName = agent ? agentLabel(agent) : t('presets.defaultAgent');
  return dotted(agentName, profile, model, plan && t('presets.planShort'), persona, role);
}

/** Whether saving a preset that was called `oldName` under a name would replace another one. */
export const isNameTaken = (name: string, oldName: string, presets: Preset[]): boolean =>
  name !== oldName && presets.some((other) => other.name === name);

/** Returns what makes the edit of a preset in it, as another device has left it meanwhile. Without that, it is as edited. */
export function presetEdit(old: Preset, edited: Preset): (now: Preset | undefined) => Preset {
  const isChanged = ([field, value]: [string, unknown]) => !sameJson(value, old[field as keyof Preset]);
  const changed = Object.fromEntries(Object.entries(edited).filter(isChanged));
  return (now) => (now ? { ...now, ...changed } : edited);
}
