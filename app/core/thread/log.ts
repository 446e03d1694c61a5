import { get, rawAnswer } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import type { Answer, RequestOptions } from '~/core/net/request';

interface LogPage {
  messages?: boolean;
  /** Only messages before this one. */
  before?: string;
  limit?: number;
  /** The page around this message. */
  around?: string;
}

/** A thread as its server keeps it, or a page of it. */
export const fetchConversationLog = (
  session: string,
  options?: RequestOptions | AbortSignal,
  { messages = true, before, limit, around }: LogPage = {},
): Promise<Answer> => {
  const query = { session, messages: messages && 1, before, limit, around };
  return get(withQuery('/conversation/log', query), rawAnswer, options);
};

export const earlierPage = 60;

/** The messages before the first one that is loaded. */
export const fetchEarlierMessages = (session: string, before: string, limit = earlierPage, signal?: AbortSignal) =>
  fetchConversationLog(session, { signal }, { before, limit });
