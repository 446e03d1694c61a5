import * as v from 'valibot';
import { type CallOptions, get, rawAnswer, withQuery } from '~/core/net/call';
import type { Answer } from '~/core/net/request';

interface LogPage {
  messages?: boolean;
  /** Only messages before this one. */
  before?: string;
  limit?: number;
  /** The page around this message. */
  around?: string;
}

/** Of an empty thread a server may leave out the messages. But an answer that says nothing must not pass for one. */
const messagesAnswer = v.pipe(
  v.looseObject({}),
  v.check((answer) => Object.keys(answer).length > 0),
  v.looseObject({ messages: v.nullish(v.array(v.unknown()), []) }),
);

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
