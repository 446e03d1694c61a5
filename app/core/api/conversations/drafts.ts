import * as v from 'valibot';
import { statusOf } from '~/core/model/apiError';
import { type CallOptions, type ChangeOptions, get, post, rawAnswer, save, slow, withQuery } from '~/core/net/call';
import type { RequestOptions } from '~/core/net/request';
import { type Id, id, list, maybe, number, text } from '~/lib/data/fields';

const draft = v.object({ text, /** When it was last changed, in seconds; 0 without one. */ at: number });

/** The unsent draft of a conversation, from any device. Some servers have none to answer with. */
export const fetchServerDraft = (session: string, signal?: AbortSignal) =>
  get(withQuery('/draft', { session }), draft, signal).catch((error) => {
    if (statusOf(error) === 404) return { text: '', at: 0 };
    throw error;
  });

export const saveServerDraft = (session: string, text: string, at: number, options?: RequestOptions) =>
  save('/draft', { session, text, at }, rawAnswer, options);

export const savedDraft = v.object({ id, title: text, text, at: number });

/** A text saved for later. The server generates its title. */
export type SavedDraft = v.InferOutput<typeof savedDraft>;

const path = '/drafts/saved';

export const fetchSavedDrafts = (options?: CallOptions) => get(path, v.object({ drafts: list(savedDraft) }), options);
/** Some servers only acknowledge a new draft. */
const addedDraft = v.object({ id: maybe(id), title: text });
export const addSavedDraft = (text: string, at: number, isPrivate: boolean, options: ChangeOptions) =>
  post(path, { text, at, private: isPrivate || undefined }, addedDraft, { ...slow, ...options });
export const deleteSavedDraft = (id: Id, options: ChangeOptions) => post(`${path}/delete`, { id }, rawAnswer, options);
