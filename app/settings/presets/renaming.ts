import * as v from 'valibot';
import { fetchPresets, type NewChatChoices, type Preset, removePreset, savePreset } from '~/core/api/settings/presets';
import { hasNoAnswer } from '~/core/net/apiError';
import { sameJson } from '~/lib/data/records';
import { storedStore } from '~/lib/store';

const storedPreset = v.looseObject({ name: v.string() });

/** A rename is a save and a removal. It is stored meanwhile, because the page may be gone before the second. */
const underWay = storedStore(
  'mivora.presetRename',
  v.nullable(v.object({ at: v.string(), old: storedPreset, renamed: storedPreset })),
  null,
);

/** Saves a preset in place of `old` on the server `at`. The old one is removed last, so that a failure loses nothing. */
export async function replacePreset(old: Preset, preset: Preset, at: string): Promise<void> {
  const isRename = old.name !== '' && old.name !== preset.name;
  if (isRename) underWay.set({ at, old, renamed: preset });
  try {
    await savePreset(preset, { at });
    if (isRename) await removePreset(old.name, { at });
  } catch (error) {
    if (!hasNoAnswer({ error })) underWay.set(null);
    throw error;
  }
  underWay.set(null);
}

/** The presets of a server. If a rename got no further than the save, this removes the old preset first. */
export async function loadPresets(at: string, signal: AbortSignal): Promise<NewChatChoices> {
  const choices = await fetchPresets({ signal, at });
  const rename = underWay.get();
  if (rename?.at !== at) return choices;
  const { old, renamed } = rename;
  // A preset that was changed since then is another one.
  const isHalfDone = [old, renamed].every((one) => choices.presets.some((preset) => sameJson(preset, one)));
  if (!isHalfDone) return choices;
  await removePreset(old.name, { at });
  underWay.set(null);
  return { ...choices, presets: choices.presets.filter(({ name }) => name !== old.name) };
}
