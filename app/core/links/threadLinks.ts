import * as v from 'valibot';
import { readCacheEntry } from '~/core/cache/db';

const threadIdPattern = /^[\w.:-]{1,200}$/;
const ownScheme = 'mivora://t/';

function encodedId({ protocol, host, pathname }: URL): string | undefined {
  if (protocol === 'mivora:') return host === 't' ? pathname.slice(1) : undefined;
  return /^https?:$/.test(protocol) ? /^\/app\/t\/([^/]+)\/?$/.exec(pathname)?.[1] : undefined;
}

/** The thread that a link leads to, nothing for any other link. */
export function parseThreadLink(link: string): string | undefined {
  try {
    const id = decodeURIComponent(encodedId(new URL(link)) ?? '');
    return threadIdPattern.test(id) ? id : undefined;
  } catch {
    return undefined;
  }
}

export const isThreadRef = (link: string) => parseThreadLink(link) !== undefined;

/** Whether a target that someone wrote into a message may become a link. */
export const isLinkLike = (target: string) => /^(https?:\/\/|mailto:)/i.test(target) || isThreadRef(target);

const listWithPrefix = v.object({ thread_link: v.pipe(v.string(), v.nonEmpty()) });

/** A link to a thread that can be given to others: an address of the user's server where it has one. */
export async function threadLink(session: string): Promise<string> {
  const list = v.safeParse(listWithPrefix, await readCacheEntry('list:targets'));
  return (list.success ? list.output.thread_link : ownScheme) + encodeURIComponent(session);
}
