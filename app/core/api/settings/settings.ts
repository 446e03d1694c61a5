import * as v from 'valibot';
import { serverRecord } from '~/core/api/serverRecord';
import { setDefaultReadMode } from '~/core/device/readMode';
import { unclearAnswer } from '~/core/model/apiError';
import { get, post, rawAnswer, type ServerOptions, save, slow, whereShown } from '~/core/net/call';
import { changesOver } from '~/core/net/routing/changesOver';
import { serviceServer, shownServer } from '~/core/net/routing/serviceServers';
import { sameCode } from '~/i18n/languageNames';
import {
  filledText,
  flag,
  flags,
  idText,
  list,
  maybe,
  maybeNumbers,
  number,
  orNull,
  text,
  texts,
  unlessFalse,
  validItems,
} from '~/lib/data/fields';
import { sameJson } from '~/lib/data/records';

const feedback = serverRecord(
  '/feedback/settings',
  /** `applies`: the server supports the switch; `env_off`: its configuration turns it off. */
  v.object(flags('applies', 'on', 'env_off')),
  ['applies'],
);

/** Whether the server may send usage data to the developers. */
export const fetchFeedbackSettings = feedback.fetch;
export const setFeedback = (on: boolean, options: ServerOptions) => feedback.set({ on }, options);

const lastRun = { last_run: maybe(v.object({ at: number, ok: flag })) };
/** A number of days, null for ever. */
const days = orNull(v.number());

const storage = v.object({
  keeps: list(
    v.object({ key: v.string(), days, default: days, ...maybeNumbers('min', 'max'), forever: flag, ...lastRun }),
  ),
  jobs: list(v.object({ name: v.string(), ...texts('what', 'skip'), ...lastRun })),
});

/** How long the server keeps each kind of data, and what clears it. */
export type StorageSettings = v.InferOutput<typeof storage>;

const storageChanges = changesOver<StorageSettings>();

/** How long data is kept as it was read, with what was changed here since. */
export const useWithKeeps = storageChanges.useOver;

export const fetchStorageSettings = (options: ServerOptions) =>
  storageChanges.readOver(options.server, () => get('/storage', storage, options));

/** Null keeps for ever, "default" goes back to the server's own time. Resolves to the days that now hold. */
export async function setStorageKeep(key: string, days: number | null | 'default', options: ServerOptions) {
  const { keeps } = await save('/storage', { key, days }, storage, options);
  const answered = keeps.find((keep) => keep.key === key);
  const change = (keep: StorageSettings['keeps'][number]) =>
    keep.key === key ? { ...keep, days: answered ? answered.days : days === 'default' ? keep.default : days } : keep;
  storageChanges.note(options.server, (now) => ({ ...now, keeps: now.keeps.map(change) }));
  return answered?.days;
}

const personalField = v.object({
  id: idText,
  ...texts('label', 'kind', 'hint', 'link', 'source', 'choices_hint'),
  value: maybe(v.union([v.string(), v.boolean(), v.number()])),
  /** `set`: a secret is stored; `device_location`: the phone may fill in the place. */
  ...flags('set', 'device_location'),
  choices: maybe(validItems(v.object({ name: v.string(), chosen: flag, songs: maybe(v.number()), error: text }))),
});
export type PersonalField = v.InferOutput<typeof personalField>;

const account = {
  ...texts('user', 'label', 'name'),
  ...flags('signed_in', 'ready', 'running'),
  /** False for a sign-in that can only read; absent when the server doesn't say. */
  can_play: maybe(v.boolean()),
};

const personalGroup = v.object({
  id: idText,
  ...texts('label', 'reason'),
  fields: list(personalField),
  available: unlessFalse,
  /** The state of the accounts this group represents. */
  ...v.entriesFromList(['signin', 'spotify', 'spotify_speaker'], maybe(v.object(account))),
});
export type PersonalGroup = v.InferOutput<typeof personalGroup>;

const personal = v.object({
  /** Absent in an unusable response. */
  groups: maybe(validItems(personalGroup)),
  sources: list(v.object({ id: idText, ...texts('label', 'reason'), available: unlessFalse })),
  privacy: text,
});

/** What the user has told the server about themselves. */
export type PersonalSettings = v.InferOutput<typeof personal>;

const personalChanges = changesOver<PersonalSettings>();

const notePersonal = (server: string, change: (group: PersonalGroup) => PersonalGroup) =>
  personalChanges.note(server, (now) => (now.groups ? { ...now, groups: now.groups.map(change) } : now));

const readPersonal = (options: ServerOptions) => get('/settings/personal', personal, options);

export const fetchPersonalSettings = (options: ServerOptions) =>
  personalChanges.readOver(options.server, () => readPersonal(options));

/** A field with the value that was asked for. What another kind shows of it only the server knows. */
function withValue(field: PersonalField, value: unknown): PersonalField {
  if (field.kind === 'secret') return { ...field, set: value !== null };
  if (value === null) {
    return { ...field, value: undefined, choices: field.choices?.map((choice) => ({ ...choice, chosen: false })) };
  }
  return ['string', 'boolean', 'number'].includes(typeof value) && !field.choices
    ? { ...field, value: value as PersonalField['value'] }
    : field;
}

/**
 * A group of fields after some of them were saved. The answer may also have signed its account in or out, so what differs in
 * it from the form before, `was`, counts as well. Everything else there may be older than the group.
 */
export function withSaved(
  group: PersonalGroup,
  values: Record<string, unknown>,
  was?: PersonalGroup,
  answered?: PersonalGroup,
): PersonalGroup {
  if (!group.fields.some(({ id }) => id in values)) return group;
  const changed = Object.entries(answered ?? {}).filter(
    ([name, value]) => !sameJson(value, was?.[name as keyof PersonalGroup]),
  );
  const saved = (field: PersonalField) =>
    answered?.fields.find(({ id }) => id === field.id) ?? withValue(field, values[field.id]);
  const fields = group.fields.map((field) => (field.id in values ? saved(field) : field));
  return { ...group, ...Object.fromEntries(changed), fields };
}

/** Saves what the user has typed or switched. Null clears a field. */
export async function savePersonalSettings(values: Record<string, unknown>, options: ServerOptions) {
  const before = personalChanges.now(options.server);
  const answer = await save('/settings/personal', { values }, personal, { ...slow, ...options });
  const groupIn = (form: PersonalSettings | undefined, id: string) => form?.groups?.find((group) => group.id === id);
  notePersonal(options.server, (group) =>
    withSaved(group, values, groupIn(before, group.id), groupIn(answer, group.id)),
  );
  return answer;
}

/** Ticks or unticks one of a field's choices. They are sent as one list, which another device may have changed since. */
export async function tickPersonalChoice(id: string, name: string, chosen: boolean, options: ServerOptions) {
  const { server } = options;
  const tick = (group: PersonalGroup): PersonalGroup => ({
    ...group,
    fields: group.fields.map((field) =>
      field.id === id
        ? { ...field, choices: field.choices?.map((choice) => (choice.name === name ? { ...choice, chosen } : choice)) }
        : field,
    ),
  });
  const now = await personalChanges.readToSend(server, () => readPersonal(options));
  const choices = now.groups?.flatMap((group) => tick(group).fields).find((field) => field.id === id)?.choices;
  // To send none would untick all others.
  if (!choices?.length) throw unclearAnswer();
  const names = choices.flatMap((choice) => (choice.chosen ? choice.name : []));
  const answer = await save('/settings/personal', { values: { [id]: names.join(',') || null } }, personal, {
    ...slow,
    ...options,
  });
  notePersonal(server, tick);
  return answer;
}

/** The user has just signed in to one of the accounts there, or out of it. */
export const noteAccount = (server: string, account: 'spotify' | 'spotify_speaker', signed_in: boolean) =>
  notePersonal(server, (group) => {
    const now = group[account];
    return now && now.signed_in !== signed_in ? { ...group, [account]: { ...now, signed_in } } : group;
  });

const readReceipts = serverRecord('/settings/read-receipts', v.object({ mode: text }), ['mode']);

/** This device marks the phone's own chats read by the same rule. */
const keepMode = <T extends { mode: string }>(answer: T) => {
  setDefaultReadMode(answer.mode);
  return answer;
};

/** When chats are marked read on their network: as soon as they are opened, or with a reply. */
export const fetchReadReceiptSettings = (options: ServerOptions) => readReceipts.fetch(options).then(keepMode);
export const setReadReceiptDefault = (mode: 'open' | 'reply', options: ServerOptions) =>
  readReceipts.set({ mode }, options).then(keepMode);

const named = texts('code', 'name');

const language = v.object({
  /** The language of replies; a server that names none speaks English. */
  language: v.fallback(filledText, 'en'),
  /** The region whose accent reads them. */
  locale: text,
  languages: list(v.object(named)),
  locales: list(v.object({ ...named, language: text })),
  /** The accents in use, the chosen one first. */
  accents: list(v.string()),
});
export type LanguageSettings = v.InferOutput<typeof language>;

const languageRecord = serverRecord('/settings/language', language, ['languages', 'locales']);
export const fetchLanguageSettings = languageRecord.fetch;

/** Chooses a language or a region. The other follows, and the accents do, too. */
const chooseLanguage = (change: { language: string } | { locale: string }, options: ServerOptions) =>
  languageRecord.change(
    change,
    (now, told) => {
      const region = now.locales.find(({ code }) => 'locale' in change && code === change.locale);
      return { ...now, ...change, ...(region && { language: region.language, accents: [region.code] }), ...told };
    },
    options,
  );

export const setServerLanguage = (language: string, options: ServerOptions) => chooseLanguage({ language }, options);
export const setServerLocale = (locale: string, options: ServerOptions) => chooseLanguage({ locale }, options);

/** The locales whose voices are offered, the main one first. */
export function accentsInUse(language: LanguageSettings | undefined): string[] {
  if (language?.accents.length) return language.accents;
  return language?.locale ? [language.locale] : [];
}

/** The language settings with one accent more, which comes last, or one less. The only one stays. */
export function withAccent(now: LanguageSettings, code: string, on: boolean): LanguageSettings {
  const inUse = accentsInUse(now);
  const others = inUse.filter((used) => !sameCode(used, code));
  const isUsed = others.length < inUse.length;
  if (isUsed === on) return now;
  const accents = on ? [...inUse, code] : others;
  return accents[0] ? { ...now, accents, locale: accents[0] } : now;
}

/** Adds or removes an accent. They are sent as one list, which another device may have changed since. */
export async function tickAccent(code: string, on: boolean, options: ServerOptions): Promise<LanguageSettings> {
  const before = await languageRecord.readToSend(options);
  const { accents } = withAccent(before, code, on);
  return accents === before.accents
    ? before
    : languageRecord.change({ accents }, (now) => withAccent(now, code, on), options);
}

const path = '/map/history/settings';
const historySettings = v.object({ /** Null for ever. */ keep_days: orNull(v.number()) });
const historyChanges = changesOver<v.InferOutput<typeof historySettings>>();

/** How long the server keeps the places where the user has been. */
export const fetchLocationHistorySettings = (signal?: AbortSignal) =>
  historyChanges.readOver(serviceServer(path), () => get(path, historySettings, signal));

export async function saveHistoryKeep(days: number | null) {
  const server = shownServer(path);
  const { keep_days } = await save(path, { keep_days: days }, historySettings, whereShown);
  const kept = { keep_days: keep_days ?? days };
  historyChanges.note(server, () => kept);
  return kept;
}

/** Deletes the places of one local day (2026-01-31), or all of them. */
export const forgetHistory = (what: { day: string } | { all: true }) =>
  post('/map/history/forget', what, rawAnswer, whereShown);
