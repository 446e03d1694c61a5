import * as v from 'valibot';
import { get, post, rawAnswer, type ServerOptions, save } from '~/core/api/call';
import { projectRoot } from '~/core/api/organiser/projects';
import { changesOver } from '~/core/net/routing/changesOver';
import { flag, list, maybe, orNull, record, text, texts } from '~/lib/data/fields';

const nameList = orNull(v.array(v.string()));

const scopeEntry = v.object({
  /** The agents that may use the persona; null for all. */
  agents: nameList,
  /** The folders it may access; null for none. */
  projects: nameList,
  /** There is a private side to it. */
  private: flag,
});
export type PersonaScopeEntry = v.InferOutput<typeof scopeEntry>;

/** One layer of settings; unset fields are inherited from the next. */
const layer = v.object({
  persona: record(v.object(v.entriesFromList(['agents', 'projects'], maybe(v.array(v.string()))))),
  trusted_models: maybe(v.array(v.string())),
});

const scopes = {
  scope: record(v.fallback(scopeEntry, { agents: null, projects: null, private: false })),
  /** Patterns of the models that private personas may speak to. */
  trusted_models: list(v.string()),
  private_mode: flag,
};

const personaScope = v.object({ ...scopes, /** "user", "local" and "default". */ layers: record(layer) });
export type PersonaScope = v.InferOutput<typeof personaScope>;

const scopeChanges = changesOver<PersonaScope>();

export const fetchPersonaScope = (options: ServerOptions) =>
  scopeChanges.readOver(options.at, () => get('/personas/scope', personaScope, options));

/** Null restores the inherited value. */
export type ScopeChange =
  { id: string; agents: string[] | null; projects: string[] | null } | { trusted_models: string[] | null };

const withChange = (now: PersonaScope, change: ScopeChange): PersonaScope => {
  if ('trusted_models' in change) return { ...now, trusted_models: change.trusted_models ?? now.trusted_models };
  const { id, agents, projects } = change;
  const entry = now.scope[id];
  if (!entry) return now;
  const changed = { ...entry, agents: agents ?? entry.agents, projects: projects ?? entry.projects };
  return { ...now, scope: { ...now.scope, [id]: changed } };
};

export async function savePersonaScope(change: ScopeChange, options: ServerOptions): Promise<PersonaScope> {
  const answer = await save('/personas/scope', change, personaScope, options);
  const isWhole = Object.keys(answer.scope).length > 0;
  scopeChanges.note(options.at, (now) => (isWhole ? answer : withChange(now, change)));
  return isWhole ? answer : fetchPersonaScope(options);
}

/** A loose object, so that fields added by a newer server survive saving the preset. */
const preset = v.looseObject({
  name: v.string(),
  ...texts('agent', 'profile', 'model', 'persona', 'role', 'agents_md', 'prompt'),
  plan: flag,
});

/** A named set of options for starting a conversation. */
export type Preset = v.InferOutput<typeof preset>;

const choices = v.object({
  ...scopes,
  presets: list(preset),
  /** What the instructions of a new project begin with. */
  agents_md_default: text,
  personas: list(v.string()),
  roles: list(v.string()),
  /** The personas that are private. */
  private: list(v.string()),
  project_roots: list(projectRoot),
});

/** All options available for starting a conversation. */
export type NewChatChoices = v.InferOutput<typeof choices>;

const changes = changesOver<NewChatChoices>();

/** The same with the presets that were changed here since it was read. */
export const useWithPresets = changes.useOver;

export const fetchPresets = (options: ServerOptions) =>
  changes.readOver(options.at, () => get('/presets', choices, options));

const notePresets = (at: string, change: (presets: Preset[]) => Preset[]) =>
  changes.note(at, (now) => ({ ...now, presets: change(now.presets) }));

/** Saves a preset, replacing any of the same name. */
export async function savePreset(preset: Preset, options: ServerOptions): Promise<void> {
  await save('/presets', preset, rawAnswer, options);
  notePresets(options.at, (presets) => {
    const index = presets.findIndex(({ name }) => name === preset.name);
    return index < 0 ? [...presets, preset] : presets.with(index, preset);
  });
}

export async function removePreset(name: string, options: ServerOptions): Promise<void> {
  await post('/presets/remove', { name }, rawAnswer, options);
  notePresets(options.at, (presets) => presets.filter((preset) => preset.name !== name));
}
