import { serverKeyAt } from '~/core/net/routing/byServer';
import { addressPart } from '~/lib/text';

/** A thread's route in the app. */
export const threadPath = (session: string) => `/t/${addressPart(session)}`;

/** The thread of a path, and what follows it; nothing for any other path. */
export function threadInPath(path: string): { session: string; rest: string } | undefined {
  const [, id, rest = ''] = /^\/t\/([^/]+)(?:\/(.*))?$/.exec(path) ?? [];
  try {
    return id ? { session: decodeURIComponent(id), rest } : undefined;
  } catch {
    return undefined;
  }
}

const threadIdPattern = /^[\w.:-]{1,200}$/;
export const ownScheme = 'mivora://t/';

/** The id as the link writes it: in the app's own scheme, or in an address of the user's server. */
function encodedId(link: string): string | undefined {
  // Parsed by hand, because browsers disagree on how to parse unknown schemes.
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

/** The page of a note, or of the heading on a line of it. Without a server it is the one that provides the notes. */
export const noteHref = (path: string, line = 0, server?: string | null) =>
  `/organiser/note?path=${addressPart(path)}${line ? `&at=${line}` : ''}${server ? `&server=${addressPart(serverKeyAt(server))}` : ''}`;

interface Heading {
  path: string;
  at?: number;
  title: string;
  /** As a list has it. Once the heading is open, its address has none: it may change. */
  state?: string;
}

/** The page of a heading. If it has moved since, its title and state find it again. */
export const headingHref = ({ path, at, title, state }: Heading, server?: string | null) =>
  `${noteHref(path, at, server)}&title=${addressPart(title)}${state === undefined ? '' : `&state=${addressPart(state)}`}`;
