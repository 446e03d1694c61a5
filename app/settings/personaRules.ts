import type { PersonaScope, PersonaScopeEntry } from '~/core/api/settings/presets';
import { agentLabel, codingAgents } from '~/core/model/harnesses';
import { formatItems, type Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { dotted } from '~/lib/text';

/** The agents of a persona; null where all have it, also if they are named one by one. */
export const offeredAgents = ({ agents }: PersonaScopeEntry) =>
  agents && codingAgents.every((agent) => agents.includes(agent)) ? null : agents;

/** In order of precedence. */
const layerNames = ['user', 'local', 'default'] as const;
type LayerName = (typeof layerNames)[number];

/** The layer that sets a persona's field, if any does. An empty list counts as set. */
const scopeSource = ({ layers }: PersonaScope, id: string, field: 'agents' | 'projects') =>
  layerNames.find((name) => own(layers[name]?.persona ?? {}, id)?.[field]);

/**
 * What to save for every agent and for no project: null, unless that would bring back a list of the host or of the persona
 * itself. Quick takes personas, too.
 */
export function scopeToSave(
  { layers }: PersonaScope,
  id: string,
  { agents, projects }: { agents: string[] | null; projects: string[] },
): Pick<PersonaScopeEntry, 'agents' | 'projects'> {
  const isInherited = (field: 'agents' | 'projects') =>
    (['local', 'default'] as const).some((name) => own(layers[name]?.persona ?? {}, id)?.[field]);
  return {
    agents: agents ?? (isInherited('agents') ? [...codingAgents, 'quick'] : null),
    projects: projects.length || isInherited('projects') ? projects : null,
  };
}

const withSource = (t: Translate, text: string, layer: LayerName | undefined) =>
  layer ? `${text} (${t(`personas.from.${layer}`)})` : text;

function agentsText(t: Translate, agents: string[] | null): string {
  if (!agents) return t('personas.everyAgent');
  const labels = agents.map(agentLabel);
  return formatItems(labels) || t('personas.noAgent');
}

/** Where a persona is offered, and whose setting says so. */
export function scopeLine(t: Translate, scope: PersonaScope, id: string, entry: PersonaScopeEntry): string {
  const projects = formatItems(entry.projects ?? []) || t('personas.noProject');
  const labelled = (label: 'personas.agents' | 'personas.projects', value: string) =>
    t('common.labelled', { label: t(label), value });
  return dotted(
    withSource(t, labelled('personas.agents', agentsText(t, offeredAgents(entry))), scopeSource(scope, id, 'agents')),
    withSource(t, labelled('personas.projects', projects), scopeSource(scope, id, 'projects')),
  );
}

/** The trusted models, and whose list that is. */
export function trustedLine(t: Translate, { trusted_models, layers }: PersonaScope): string {
  const layer = layerNames.find((name) => layers[name]?.trusted_models) ?? 'default';
  return withSource(t, formatItems(trusted_models) || t('personas.noneTrusted'), layer);
}

/** The trimmed, non-empty pieces of a text. */
export const splitList = (text: string, separator: string) =>
  text
    .split(separator)
    .map((piece) => piece.trim())
    .filter(Boolean);
