import { fetchOrgFile, isOrgHeading, type OrgFile, type OrgHeading, searchOrg } from '~/core/api/organiser/org';
import { hasNoAnswer, isOver } from '~/core/model/apiError';
import type { ServerOptions } from '~/core/net/call';
import { readHeading } from './noteHeading';
import { allOrgStates, orgConfig } from './orgConfig';

export interface SoughtHeading {
  path: string;
  /** The line on which it stood. */
  at: number;
  title: string;
  /** As a list has told it. Leave it out once the heading is open: it may change then. */
  state?: string;
}

/** Leaves out how much is done, as in "Move house [1/3]" or "[40%]": that changes with every step. */
const withoutCount = (title: string) => title.replace(/\s*\[\d*(%|\/\d*)\]/g, '');

/** The heading that a text begins with. Its own line has the title: a server may name that of the file instead. */
export const headingOf = ({ text, title }: OrgFile, server: string) =>
  readHeading(text, title, allOrgStates(orgConfig(server))) ?? { title, state: undefined };

/** Of headings of one title: those in the sought state come first, then those in the same file, then the nearest. */
function bestMatch({ path, at, state }: SoughtHeading, alike: OrgHeading[]): OrgHeading | undefined {
  const rank = (item: OrgHeading) => [item.state !== state, item.path !== path, Math.abs(item.at - at)].map(Number);
  const compare = (one: number[], other: number[]) =>
    one.map((value, index) => value - (other[index] ?? 0)).find(Boolean) ?? 0;
  return alike.toSorted((one, other) => compare(rank(one), rank(other)))[0];
}

/** The text of a heading that stands where it stood, or the place to which it has moved. */
export type FoundHeading = { note: OrgFile; movedTo?: undefined } | { note?: undefined; movedTo: OrgHeading };

/**
 * Finds where a heading stands by now: lines come and go above it, and it may have been moved to another file. Returns
 * undefined if the server knows none of that title.
 */
export async function findHeading(sought: SoughtHeading, options: ServerOptions): Promise<FoundHeading | undefined> {
  const { path, at, title, state } = sought;
  const note = await fetchOrgFile(path, at, options).catch((error) => {
    if (isOver(error)) return undefined;
    throw error;
  });
  const heading = note && headingOf(note, options.server);
  const name = withoutCount(title);
  const isSought = (other: { title: string }) => withoutCount(other.title) === name;
  const isThere = heading !== undefined && isSought(heading);
  if (note && isThere && (state === undefined || state === heading?.state)) return { note };
  const search = await searchOrg(name, { all: true, ...options }).catch((error) => {
    // Without a better one, that which stands there will do.
    if (isThere || !hasNoAnswer({ error })) return undefined;
    throw error;
  });
  const alike = (search?.items ?? []).filter(isOrgHeading).filter(isSought);
  const best = bestMatch(sought, alike);
  if (best && (best.path !== path || best.at !== at)) return { movedTo: best };
  return note && (best || isThere) ? { note } : undefined;
}
