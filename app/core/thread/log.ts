import { type Answer, apiRequest, type RequestOptions } from '~/core/net/request';

interface LogPage {
  messages?: boolean;
  /** Only what stands before this message. */
  before?: string;
  limit?: number;
  /** The page around this message. */
  around?: string;
}

/** A thread as its server keeps it, or a page of it. */
export function fetchConversationLog(
  session: string,
  options: RequestOptions | AbortSignal = {},
  { messages = true, before, limit, around }: LogPage = {},
): Promise<Answer> {
  const query = [
    `session=${encodeURIComponent(session)}`,
    messages && 'messages=1',
    before !== undefined && `before=${encodeURIComponent(before)}`,
    limit !== undefined && `limit=${limit}`,
    around !== undefined && `around=${encodeURIComponent(around)}`,
  ];
  return apiRequest('GET', `/conversation/log?${query.filter(Boolean).join('&')}`, undefined, options);
}

export const earlierPage = 60;

/** The messages before the first one that is loaded. */
export const fetchEarlierMessages = (session: string, before: string, limit = earlierPage, signal?: AbortSignal) =>
  fetchConversationLog(session, { signal }, { before, limit });
