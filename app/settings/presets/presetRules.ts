import { type Preset, removePreset, savePreset } from '~/core/api/settings/presets';
import { agentLabel } from '~/core/sessions/harnesses';
import type { Translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';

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

/** What a preset chooses, in one line. */
export function presetSummary(t: Translate, { agent, profile, model, plan, persona, role }: Preset): string {
  const agentName = presetAgents.includes(agent) ? agentLabel(agent) : t('presets.defaultAgent');
  return dotted(agentName, profile, model, plan && t('presets.planShort'), persona, role);
}

/** Saves a preset that was called `oldName`. The old one is removed last, so that a failure loses nothing. */
export async function replacePreset(oldName: string, preset: Preset): Promise<void> {
  await savePreset(preset);
  if (oldName && oldName !== preset.name) await removePreset(oldName);
}
