import { httpsUrl, parseUrl, withoutSlash } from '~/core/pairing/serverBase';

/** What a device needs to pair itself with a server. */
export interface PairLink {
  /** The server's address; empty when the link names none. */
  server: string;
  code: string;
  /** A URL that returns the address of this server after a move. */
  lookup?: string;
}

const pairCode = /^[\w-]{4,64}$/;

/** Parses a scanned, pasted or opened pair link; null if the text isn't one. */
export function parsePairLink(text: string): PairLink | null {
  const url = parseUrl(text.trim());
  if (!url) return null;
  const value = (...names: string[]) => names.map((name) => url.searchParams.get(name)).find(Boolean) ?? '';
  // Without a server in the link, the lookup would be stored for whichever one the user types.
  const link = (code: string, server: string, lookup?: string) =>
    pairCode.test(code) ? { server: withoutSlash(server.trim()), code, ...(server && lookup && { lookup }) } : null;

  const lookup = httpsUrl(value('lookup'));
  if (url.protocol === 'mivora:') return link(value('code', 'c'), value('server'), lookup);
  if (url.protocol !== 'https:' && url.protocol !== 'http:') return null;
  if (value('pair')) return link(value('pair'), value('server'), lookup);
  if (withoutSlash(url.pathname) === '/pair') return link(value('c', 'code'), value('server') || url.origin);
  return null;
}
