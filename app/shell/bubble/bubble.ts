import * as v from 'valibot';
import { threadInPath } from '~/core/net/links/threadLinks';
import { openPath } from '~/core/servers/serverBase';
import { readTab, writeTab } from '~/lib/storage';
import { parseStored } from '~/lib/store';

const bubbleTarget = v.object({
  session: v.pipe(v.string(), v.nonEmpty()),
  server: v.fallback(v.optional(v.string()), undefined),
});

/** The one thread that a page shows when it floats as a bubble over other apps. */
export type BubbleTarget = v.InferOutput<typeof bubbleTarget>;

const tabKey = 'mivora.bubble';

/** The bubble target in a URL, if it has one. */
function bubbleOfAddress(path: string, search: string): BubbleTarget | undefined {
  const query = new URLSearchParams(search);
  const thread = query.get('bubble') === '1' ? threadInPath(path) : undefined;
  return thread && { session: thread.session, server: query.get('server') ?? undefined };
}

function readTarget(): BubbleTarget | undefined {
  if (typeof location === 'undefined') return undefined;
  const opened = bubbleOfAddress(openPath(), location.search);
  return opened ?? parseStored(readTab(tabKey), v.optional(bubbleTarget), undefined);
}

const target = readTarget();

/** Keeps this tab a bubble after a reload, when its URL may no longer say so. */
export function rememberBubble(): void {
  if (target) writeTab(tabKey, JSON.stringify(target));
}

/** This bubble's thread. Whether a page is a bubble never changes after it has loaded. */
export const currentBubble = () => target;
export const isBubble = () => target !== undefined;

/** Whether a location belongs to this bubble's thread. */
export function bubbleOwns(path: string, search: string): boolean {
  if (!target || threadInPath(path)?.session !== target.session) return false;
  const server = new URLSearchParams(search).get('server');
  return server === null || server === target.server;
}

/** Marks a new-conversation path so that it opens as its own bubble. */
export const withNewBubble = (path: string) => `${path}${path.includes('?') ? '&' : '?'}bubble=new`;
export const isNewBubbleRequest = (query: URLSearchParams) => query.get('bubble') === 'new';
