import * as v from 'valibot';
import { get, post } from '~/core/api/call';
import { projectRoot } from '~/core/api/organiser/projects';
import { flag, list, maybe, orNull, record, text, texts } from '~/lib/data/fields';

const nameList = orNull(v.array(v.string()));

const scopeEntry = v.object({
  /** The agents that may take the persona on; null for every one. */
  agents: nameList,
  /** The folders that it may know; null for none. */
  projects: nameList,
  /** There is a private side to it. */
  private: flag,
});
export type PersonaScopeEntry = v.InferOutput<typeof scopeEntry>;

/** What one layer of settings says; what it leaves open comes from the next. */
const layer = v.object({
  persona: record(v.object(v.entriesFromList(['agents', 'projects'], maybe(v.array(v.string()))))),
  trusted_models: maybe(v.array(v.string())),
});

const scopes = {
  scope: record(scopeEntry),
  /** Patterns of the models that private personas may speak to. */
  trusted_models: list(v.string()),
  private_mode: flag,
};

const emptyLayer = { persona: {}, trusted_models: undefined };
const personaScope = v.object({
  ...scopes,
  layers: v.object(v.entriesFromList(['user', 'local', 'default'], v.fallback(layer, emptyLayer))),
});
export type PersonaScope = v.InferOutput<typeof personaScope>;

export const fetchPersonaScope = (signal?: AbortSignal) => get('/personas/scope', personaScope, signal);

type ScopeChange =
  { id: string; agents: string[] | null; projects: string[] | null } | { trusted_models: string[] | null };

/** Null goes back to what the layers below say. */
export const savePersonaScope = (change: ScopeChange) => post('/personas/scope', change, personaScope);

/** Loose, so that what a newer server adds comes back to it when the preset is saved. */
const preset = v.looseObject({
  name: v.string(),
  ...texts('agent', 'profile', 'model', 'persona', 'role', 'agents_md', 'prompt'),
  plan: flag,
});

/** A way to begin a conversation that the user has given a name. */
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

/** All that a new conversation can be begun with. */
export type NewChatChoices = v.InferOutput<typeof choices>;

export const fetchPresets = (signal?: AbortSignal) => get('/presets', choices, signal);
/** Takes the place of the preset of that name. */
export const savePreset = (preset: Preset) => post('/presets', preset);
export const removePreset = (name: string) => post('/presets/remove', { name });
