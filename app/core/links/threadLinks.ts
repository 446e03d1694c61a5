import { loadCachedTargets } from '~/core/cache/lists';

const threadIdPattern = /^[\w.:-]{1,200}$/;
const ownScheme = 'mivora://t/';

/** The id as the link writes it: in the app's own scheme, or in an address of the user's server. */
function encodedId(link: string): string | undefined {
  // Read by hand: browsers do not agree on how a scheme that they don't know is taken apart.
  const own = /^\s*mivora:\/\/t\/([^?#]*)/i.exec(link)?.[1];
  if (own !== undefined) return own;
  const { protocol, pathname } = new URL(link);
  return /^https?:$/.test(protocol) ? /^\/app\/t\/([^/]+)\/?$/.exec(pathname)?.[1] : undefined;
}

/** The thread that a link leads to, nothing for any other link. */
export function parseThreadLink(link: string): string | undefined {
  try {
    const id = decodeURIComponent(encodedId(link) ?? '');
    return threadIdPattern.test(id) ? id : undefined;
  } catch {
    return undefined;
  }
}

export const isThreadRef = (link: string) => parseThreadLink(link) !== undefined;

/** Whether a target that someone wrote into a message may become a link. */
export const isLinkLike = (target: string) => /^(https?:\/\/|mailto:)/i.test(target) || isThreadRef(target);

/** A link to a thread that can be given to others: an address of the user's server where it has one. */
export async function threadLink(session: string): Promise<string> {
  const targets = await loadCachedTargets();
  return (targets?.thread_link || ownScheme) + encodeURIComponent(session);
}
