import * as v from 'valibot';
import { type CallOptions, get, rawAnswer, withQuery } from '~/core/api/call';
import type { Answer } from '~/core/net/request';

interface LogPage {
  messages?: boolean;
  /** Only messages before this one. */
  before?: string;
  limit?: number;
  /** The page around this message. */
  around?: string;
}

/** An answer without messages must not pass for an empty thread. */
const messagesAnswer = v.looseObject({ messages: v.array(v.unknown()) });

/** A thread as its server keeps it, or a page of it. */
export const fetchConversationLog = (
  session: string,
  options?: CallOptions,
  { messages = true, before, limit, around }: LogPage = {},
): Promise<Answer> => {
  const query = { session, messages: messages && 1, before, limit, around };
  return get<Answer>(withQuery('/conversation/log', query), messages ? messagesAnswer : rawAnswer, options);
};

export const earlierPage = 60;

/** The messages before the first one that is loaded. */
export const fetchEarlierMessages = (session: string, before: string, limit = earlierPage, signal?: AbortSignal) =>
  fetchConversationLog(session, { signal }, { before, limit });
