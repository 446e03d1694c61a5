import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, quickChange, rawAnswer, recordAfter, save } from '~/core/api/call';
import { projectRoot } from '~/core/api/organiser/projects';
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

export const fetchPersonaScope = (options?: CallOptions) => get('/personas/scope', personaScope, options);

export type ScopeChange =
  { id: string; agents: string[] | null; projects: string[] | null } | { trusted_models: string[] | null };

/** Null restores the inherited value. */
export const savePersonaScope = (change: ScopeChange, options: ChangeOptions) =>
  recordAfter(
    save('/personas/scope', change, personaScope, quickChange(options)),
    ({ scope }) => Object.keys(scope).length,
    () => fetchPersonaScope(options),
  );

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

export const fetchPresets = (options?: CallOptions) => get('/presets', choices, options);
/** Saves a preset, replacing any of the same name. */
export const savePreset = (preset: Preset, options: ChangeOptions) =>
  save('/presets', preset, rawAnswer, quickChange(options));
export const removePreset = (name: string, options: ChangeOptions) =>
  save('/presets/remove', { name }, rawAnswer, quickChange(options));
