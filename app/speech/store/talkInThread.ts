import type { Location, NavigateFunction } from 'react-router';
import { threadPath } from '~/core/links/threadPath';
import { isRecord } from '~/lib/data/records';

interface TalkOptions {
  title?: string;
  /** Starts dictation instead of the hands-free loop. */
  dictate?: boolean;
  /** When it was asked for, in ms. */
  at?: number;
}

/** Opens a thread ready to talk. On the thread's own page it adds no entry to the history. */
export function talkInThread(
  navigate: NavigateFunction,
  { pathname, search, hash, state }: Location,
  session: string,
  { title, dictate, at = Date.now() }: TalkOptions = {},
): void {
  const request = dictate ? { dictate: at } : { handsFree: at };
  const path = threadPath(session);
  if (pathname !== path) {
    void navigate(path, { state: title ? { title, ...request } : request });
    return;
  }
  const { handsFree: _handsFree, dictate: _dictate, ...others } = isRecord(state) ? state : {};
  void navigate({ pathname, search, hash }, { replace: true, state: { ...others, ...request } });
}
