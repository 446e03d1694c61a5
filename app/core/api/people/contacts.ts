import * as v from 'valibot';
import { get, post, whole } from '~/core/api/call';
import { encoded, filled, withQuery } from '~/core/api/query';
import { fetchImageOrNull } from '~/core/api/raw';
import { refusal } from '~/core/net/apiError';
import { translate } from '~/i18n/runtime';
import { list, maybe, number, orNull, text, texts, unlessFalse } from '~/lib/data/fields';

const contact = v.looseObject({
  id: v.string(),
  name: text,
  /** Null where there is no photo; missing where that is not known. */
  photo: maybe(v.nullable(v.object({ etag: maybe(v.string()) }))),
  phones: list(v.string()),
});
export type Contact = v.InferOutput<typeof contact>;

const contactList = v.object({ contacts: list(contact), sources: list(v.unknown()) });

interface ContactFilters {
  sort?: string;
  since?: string | number;
  service?: string;
  account?: string;
}

/** The people that the server knows. With several labels, `labelsMode` says whether one of them will do. */
export async function fetchContacts(
  q = '',
  signal?: AbortSignal,
  labels: string | string[] = [],
  labelsMode: 'any' | 'all' = 'any',
  { sort, since, service, account }: ContactFilters = {},
) {
  const label = [labels].flat().filter(Boolean);
  const labels_mode = label.length > 1 && labelsMode === 'all' && labelsMode;
  const which = filled({ sort, since, service, account });
  const path = withQuery('/contacts', { ...filled({ q: q.trim() }), label, labels_mode, ...which });
  const answer = await get(path, whole, signal);
  if (Array.isArray(answer.contacts)) return v.parse(contactList, answer);
  throw refusal({ status: 200, statusText: translate('settings.noListInAnswer') }, answer);
}

export const fetchContactLabels = (signal?: AbortSignal) =>
  get('/contacts/labels', v.object({ labels: list(v.looseObject({ name: v.string() })) }), signal);

/** Pairs that may be one person; 404 where the server has none to offer. */
export const fetchContactSuggestions = (signal?: AbortSignal) =>
  get('/contacts/suggestions', v.object({ suggestions: list(v.looseObject({})), count: number }), signal);

export const markSameContact = (id: string, other: string) => post(encoded`/contacts/${id}/same`, { other });
export const markDifferentContact = (id: string, other: string) => post(encoded`/contacts/${id}/different`, { other });

/** One person's card; 404 where there is none. */
export const fetchContact = (id: string, signal?: AbortSignal) =>
  get(encoded`/contacts/${id}`, v.object({ contact: maybe(contact) }), signal);

export const fetchContactMail = (id: string, limit = 5, signal?: AbortSignal) => {
  const answer = v.object({ /** False where the server keeps no mail. */ available: unlessFalse, items: list(whole) });
  return get(withQuery(encoded`/contacts/${id}/mail`, { limit }), answer, signal);
};

export const fetchContactTimeline = (id: string, signal?: AbortSignal) => {
  const entry = v.looseObject({ day: text });
  return get(encoded`/contacts/${id}/timeline`, v.object({ entries: list(entry) }), signal);
};

export const addContactNote = (id: string, text: string) => post(encoded`/contacts/${id}/notes`, { text });

/** How loudly the person's messages come; the answer has none where the default holds. */
export const setContactLevel = (id: string, level: string) =>
  post(encoded`/contacts/${id}/level`, { level }, v.object({ level: orNull(v.string()) }));

/**
 * Changes a card. `base` holds the values that the edit began with: a 409 whose payload has `conflict` carries what
 * somebody else has changed meanwhile. The answer names the labels that were not saved.
 */
export const editContact = (id: string, base: Record<string, unknown>, set: Record<string, unknown>) =>
  post(encoded`/contacts/${id}/edit`, { base, set }, v.object({ skipped: list(v.string()) }));

/** Reads a card again from where it comes. */
export const rereadContact = (id: string) => post(encoded`/contacts/${id}/reread`, {});

/** Looks for a person on a chat network. */
export const findContactOn = (id: string, network: string) =>
  post(encoded`/contacts/${id}/find`, { network }, v.object({ candidates: list(whole) }));
export const confirmContactOn = (id: string, network: string, candidate: unknown) =>
  post(encoded`/contacts/${id}/find`, { network, confirm: candidate });
export const markNotOnNetwork = (id: string, network: string) =>
  post(encoded`/contacts/${id}/find`, { network, none: true });

const textOption = v.object({
  service: v.string(),
  ...texts('address', 'name', 'detail'),
  /** The chat that exists already on this way. */
  room: text,
});
export type TextOption = v.InferOutput<typeof textOption>;

const textOptions = v.object({
  services: list(textOption),
  /** Whether a new chat can be started; if not, `why`. */
  can_start: unlessFalse,
  why: text,
});

/** The ways to send a person a message. */
export const fetchTextOptions = (id: string, signal?: AbortSignal) =>
  get(encoded`/contacts/${id}/text`, textOptions, signal);

export const startTextChat = (id: string, service: string, address: string) =>
  post(encoded`/contacts/${id}/text`, { service, address }, v.object({ session: v.string(), title: text }));

/** Says who the person of a chat is. No contact in the answer: the link waits for the phone's next read. */
export const linkRoomContact = (room: string, who: { id: string } | { new: { name: string } }) =>
  post(encoded`/rooms/${room}/contact`, who, v.object({ contact: maybe(v.object({ id: v.string(), name: text })) }));

export const fetchContactPhoto = (id: string, signal?: AbortSignal, large = false) =>
  fetchImageOrNull(withQuery(encoded`/contacts/${id}/photo`, { size: large && 'large' }), signal);
