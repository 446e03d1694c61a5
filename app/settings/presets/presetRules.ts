import type { Preset } from '~/core/api/settings/presets';
import { agentLabel } from '~/core/sessions/harnesses';
import type { Translate } from '~/i18n/runtime';
import { sameJson } from '~/lib/data/records';
import { dotted } from '~/lib/text';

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
  name !== oldName &&
  presets.some((other) => other.name !== oldName && other.name.toLowerCase() === name.toLowerCase());

/** A preset with what was changed here, on top of what another device has made of it meanwhile. */
export function editedPreset(old: Preset, edited: Preset, present: Preset[]): Preset {
  const theirs = present.find(({ name }) => name === old.name);
  if (!theirs) return edited;
  const isChanged = ([field, value]: [string, unknown]) => !sameJson(value, old[field as keyof Preset]);
  return { ...theirs, ...Object.fromEntries(Object.entries(edited).filter(isChanged)) };
}
