import * as v from 'valibot';
import { serverRecord } from '~/core/api/serverRecord';
import { get, post, rawAnswer, type ServerOptions, save } from '~/core/net/call';
import { changesOver } from '~/core/net/routing/changesOver';
import { flag, flags, list, maybe, orNull, record, shownText, text, texts } from '~/lib/data/fields';
import { withEdits } from '~/lib/data/lists';
import { sameJson } from '~/lib/data/records';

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

const scopeRecord = serverRecord('/personas/scope', personaScope, ['scope', 'layers']);
export const fetchPersonaScope = scopeRecord.fetch;

/** Null restores the inherited value. */
export type ScopeChange =
  { id: string; agents: string[] | null; projects: string[] | null } | { trusted_models: string[] | null };

/** A change that was made of the lists of `before`, for those of `now`: others may have changed them since. */
function rebased(change: ScopeChange, before: PersonaScope, now: PersonaScope): ScopeChange {
  const edited = (ofNow: string[] | null = null, ofBefore: string[] | null = null, after: string[] | null) => {
    if (sameJson(ofBefore, after)) return ofNow;
    return ofNow && ofBefore && after ? withEdits(ofNow, ofBefore, after) : after;
  };
  if ('trusted_models' in change) {
    return { trusted_models: edited(now.trusted_models, before.trusted_models, change.trusted_models) };
  }
  const { id, agents, projects } = change;
  const [is, was] = [now.scope[id], before.scope[id]];
  return {
    id,
    agents: edited(is?.agents, was?.agents, agents),
    projects: edited(is?.projects, was?.projects, projects),
  };
}

/** What is inherited, only the server knows. */
function withScope(now: PersonaScope, change: ScopeChange, answered: PersonaScope): PersonaScope {
  const { layers } = answered;
  if ('trusted_models' in change) {
    return { ...now, layers, trusted_models: change.trusted_models ?? answered.trusted_models };
  }
  const { id, agents, projects } = change;
  const entry = answered.scope[id];
  if (!entry) return now;
  const changed = { ...entry, agents: agents ?? entry.agents, projects: projects ?? entry.projects };
  return { ...now, layers, scope: { ...now.scope, [id]: changed } };
}

/** Saves a change of lists. `before` has them as they were when the user began to edit them. */
export async function savePersonaScope(change: ScopeChange, options: ServerOptions, before?: PersonaScope) {
  const madeIn = (now: PersonaScope) => (before ? rebased(change, before, now) : change);
  const body = before ? madeIn(await scopeRecord.readToSend(options)) : change;
  return scopeRecord.change(body, (now, told, read) => withScope(now, madeIn(now), { ...read, ...told }), options);
}

/** A loose object, so that fields added by a newer server survive saving the preset. */
const preset = v.looseObject({
  name: v.string(),
  ...texts('agent', 'profile', 'model', 'persona', 'role', 'agents_md', 'prompt'),
  plan: flag,
});

/** A named set of options for starting a conversation. */
export type Preset = v.InferOutput<typeof preset>;

export const projectRoot = v.object({
  path: v.string(),
  label: shownText,
  ...flags('default', 'missing'),
  /** It is on a drive that isn't there now. */
  unmounted: maybe(v.boolean()),
});

/** A folder in which new projects are made. */
export type ProjectRoot = v.InferOutput<typeof projectRoot>;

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

/** The choices as they were read, with the presets that were changed here since. */
export const useWithPresets = changes.useOver;

const readPresets = (options: ServerOptions) => get('/presets', choices, options);

export const fetchPresets = (options: ServerOptions) => changes.readOver(options.server, () => readPresets(options));

/** The presets, for an edit of one of them: it is saved whole, and another device may have edited it since. */
export const readPresetsToEdit = async (options: ServerOptions) =>
  (await changes.readToSend(options.server, () => readPresets(options))).presets;

/** The project folders were changed: they lie over what is read of the choices until that has them. */
export const noteProjectRoots = (server: string, change: (now: ProjectRoot[]) => ProjectRoot[]) =>
  changes.note(server, (now) => ({ ...now, project_roots: change(now.project_roots) }));

const notePresets = (server: string, change: (presets: Preset[]) => Preset[]) =>
  changes.note(server, (now) => ({ ...now, presets: change(now.presets) }));

/** Saves a preset, replacing any of the same name. `edit` makes what was changed of it in a later version. */
export async function savePreset(preset: Preset, options: ServerOptions, edit: (now: Preset) => Preset): Promise<void> {
  await save('/presets', preset, rawAnswer, options);
  notePresets(options.server, (presets) =>
    presets.some(({ name }) => name === preset.name)
      ? presets.map((now) => (now.name === preset.name ? edit(now) : now))
      : [...presets, preset],
  );
}

export async function removePreset(name: string, options: ServerOptions): Promise<void> {
  await post('/presets/remove', { name }, rawAnswer, options);
  notePresets(options.server, (presets) => presets.filter((preset) => preset.name !== name));
}
