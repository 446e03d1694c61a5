import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, post, rawAnswer, save, withQuery } from '~/core/api/call';
import type { RequestOptions } from '~/core/net/request';
import { list, number, text } from '~/lib/data/fields';

const draft = v.object({ text, /** When it was last changed, in seconds; 0 without one. */ at: number });

/** The unsent draft of a conversation, from any device. */
export const fetchServerDraft = (session: string, signal?: AbortSignal) =>
  get(withQuery('/draft', { session }), draft, signal);

export const saveServerDraft = (session: string, text: string, at: number, options?: RequestOptions) =>
  save('/draft', { session, text, at }, rawAnswer, options);

export const savedDraft = v.object({ id: v.string(), title: text, text, at: number });

/** A text saved for later. The server generates its title. */
export type SavedDraft = v.InferOutput<typeof savedDraft>;

const path = '/drafts/saved';

export const fetchSavedDrafts = (options?: CallOptions) => get(path, v.object({ drafts: list(savedDraft) }), options);
export const addSavedDraft = (text: string, at: number, isPrivate: boolean, options: ChangeOptions) =>
  post(path, { text, at, private: isPrivate || undefined }, savedDraft, options);
export const deleteSavedDraft = (id: string, options: ChangeOptions) =>
  post(`${path}/delete`, { id }, rawAnswer, options);
