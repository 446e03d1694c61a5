import * as v from 'valibot';
import { fetchImageOrNull } from '~/core/api/raw';
import { refusal } from '~/core/model/apiError';
import {
  type CallOptions,
  type ChangeOptions,
  encoded,
  filled,
  get,
  post,
  rawAnswer,
  type ServerOptions,
  save,
  slow,
  whereShown,
  withQuery,
} from '~/core/net/call';
import { changesByList } from '~/core/net/routing/changesByList';
import { translate } from '~/i18n/runtime';
import { type Id, id, idText, list, maybe, number, text, texts, unlessFalse } from '~/lib/data/fields';

const startsNumber = /^[+(\d]/;
const isNumber = (field: unknown) => typeof field === 'string' && startsNumber.test(field);

/** A phone number. Some servers send a record of it and its type, such as "Mobile". */
const phone = v.union([
  v.string(),
  v.pipe(
    v.record(v.string(), v.unknown()),
    v.transform((fields) => Object.values(fields).find(isNumber)),
    v.string(),
  ),
]);

const contact = v.looseObject({
  id,
  name: text,
  /** Null where there is no photo; missing where that is not known. */
  photo: maybe(v.nullable(v.object({ etag: maybe(idText) }))),
  phones: list(phone),
  /** When the chats with them are read aloud: a speech level, null for the default, missing where that is not known. */
  level: maybe(v.nullable(v.string())),
});
export type Contact = v.InferOutput<typeof contact>;

const contactList = v.object({ contacts: list(contact), sources: list(v.unknown()) });

interface ContactFilters {
  sort?: string;
  since?: string | number;
  service?: string;
  account?: string;
}

/** The server's contacts. With several labels, `labelsMode` chooses between matching any or all. */
export async function fetchContacts(
  q = '',
  options?: CallOptions,
  labels: string | string[] = [],
  labelsMode: 'any' | 'all' = 'any',
  { sort, since, service, account }: ContactFilters = {},
) {
  const label = [labels].flat().filter(Boolean);
  const labels_mode = label.length > 1 && labelsMode === 'all' && labelsMode;
  const which = filled({ sort, since, service, account });
  const path = withQuery('/contacts', { ...filled({ q: q.trim() }), label, labels_mode, ...which });
  const answer = await get(path, rawAnswer, options);
  if (Array.isArray(answer.contacts)) return v.parse(contactList, answer);
  throw refusal({ status: 200, statusText: translate('settings.noListInAnswer') }, answer);
}

export const fetchContactLabels = (signal?: AbortSignal) =>
  get('/contacts/labels', v.object({ labels: list(v.looseObject({ name: v.string() })) }), signal);

/** Pairs of contacts that may be the same person; 404 if the server doesn't support this. */
export const fetchContactSuggestions = (signal?: AbortSignal) =>
  get('/contacts/suggestions', v.object({ suggestions: list(v.looseObject({})), count: number }), signal);

export const markSameContact = (id: Id, other: Id) =>
  post(encoded`/contacts/${id}/same`, { other }, rawAnswer, whereShown);
export const markDifferentContact = (id: Id, other: Id) =>
  post(encoded`/contacts/${id}/different`, { other }, rawAnswer, whereShown);

const contactCard = v.object({ contact: maybe(contact) });

/** What was changed on the cards, by contact. */
const cardChanges = changesByList<v.InferOutput<typeof contactCard>>();

/** One person's card; 404 where there is none. */
export const fetchContact = (id: Id, options: ServerOptions) =>
  cardChanges.readOver(String(id), options.server, () => get(encoded`/contacts/${id}`, contactCard, options));

export const fetchContactMail = (id: Id, limit = 5, signal?: AbortSignal) => {
  const answer = v.object({
    /** False where the server keeps no mail. */ available: unlessFalse,
    items: list(rawAnswer),
  });
  return get(withQuery(encoded`/contacts/${id}/mail`, { limit }), answer, signal);
};

export const fetchContactTimeline = (id: Id, signal?: AbortSignal) => {
  const entry = v.looseObject({ day: text });
  return get(encoded`/contacts/${id}/timeline`, v.object({ entries: list(entry) }), signal);
};

export const addContactNote = (id: Id, text: string) =>
  post(encoded`/contacts/${id}/notes`, { text }, rawAnswer, whereShown);

/** Sets when the chats with a person are read aloud: a speech level, or null for the default. Returns what applies. */
export async function setContactLevel(id: Id, chosen: string | null, options: ServerOptions): Promise<string | null> {
  const answer = v.object({ level: v.fallback(v.nullable(v.string()), chosen) });
  const { level } = await save(encoded`/contacts/${id}/level`, { level: chosen ?? 'default' }, answer, options);
  cardChanges.note(String(id), options.server, ({ contact }) => ({ contact: contact && { ...contact, level } }));
  return level;
}

/**
 * Edits a contact. `base` holds the values the edit started from; a 409 with `conflict` in its payload carries
 * concurrent changes. The response lists labels that were not saved.
 */
export const editContact = (id: Id, base: Record<string, unknown>, set: Record<string, unknown>) =>
  post(encoded`/contacts/${id}/edit`, { base, set }, v.object({ skipped: list(v.string()) }), whereShown);

/** Reloads a contact from its source. */
export const rereadContact = (id: Id) =>
  post(encoded`/contacts/${id}/reread`, {}, rawAnswer, { ...slow, ...whereShown });

/** Looks for a person on a chat network. */
export const findContactOn = (id: Id, network: string) =>
  post(encoded`/contacts/${id}/find`, { network }, v.object({ candidates: list(rawAnswer) }), {
    ...slow,
    ...whereShown,
  });
export const confirmContactOn = (id: Id, network: string, candidate: unknown) =>
  post(encoded`/contacts/${id}/find`, { network, confirm: candidate }, rawAnswer, whereShown);
export const markNotOnNetwork = (id: Id, network: string) =>
  post(encoded`/contacts/${id}/find`, { network, none: true }, rawAnswer, whereShown);

const textOption = v.object({
  service: v.string(),
  ...texts('address', 'name', 'detail'),
  /** The existing chat on this channel, if any. */
  room: text,
});
export type TextOption = v.InferOutput<typeof textOption>;

const textOptions = v.object({
  services: list(textOption),
  /** Whether a new chat can be started; if not, `why`. */
  can_start: unlessFalse,
  why: text,
});
export type TextOptions = v.InferOutput<typeof textOptions>;

/** The ways to send a person a message. */
export const fetchTextOptions = (id: Id, options?: CallOptions) =>
  get(encoded`/contacts/${id}/text`, textOptions, options);

export const startTextChat = (id: Id, service: string, address: string, options: ChangeOptions) =>
  post(encoded`/contacts/${id}/text`, { service, address }, v.object({ session: v.string(), title: text }), {
    ...slow,
    ...options,
  });

/**
 * Links a chat to a contact of its server. A response without a contact means the link waits for the phone's next sync.
 */
export const linkRoomContact = (room: string, who: { id: Id } | { new: { name: string } }) => {
  const answer = v.object({ contact: maybe(v.object({ id, name: text })) });
  return post(encoded`/rooms/${room}/contact`, who, answer, { session: room });
};

export const fetchContactPhoto = (id: Id, signal?: AbortSignal, large = false, server?: string) =>
  fetchImageOrNull(withQuery(encoded`/contacts/${id}/photo`, { size: large && 'large' }), signal, server);
