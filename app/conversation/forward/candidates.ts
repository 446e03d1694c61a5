import { threadServer } from '~/core/net/routing/threadServers';
import { searchFold } from '~/core/search/matchWords';
import { knownSessions } from '~/core/sessions/rows/knownSessions';
import { isArchived, isSealed } from '~/core/sessions/rows/overrides';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { highestFirst } from '~/lib/data/lists';

const maxShown = 60;

/** A conversation that a message can go to. */
export interface Candidate {
  session: string;
  name: string;
  network?: string;
}

const sessionRecency = ({ recap, at }: SessionRow) => recap?.at ?? at ?? 0;

const takesMessages = ({ session, sealed, archived }: SessionRow) =>
  !isSealed(session, sealed) && !isArchived(session, archived);

/** All other conversations that can receive a message, most recently used first. */
export function findCandidates(from: string): Candidate[] {
  // The thread's server passes the message on, and knows only its own.
  const server = threadServer(from);
  const others = knownSessions().filter(
    (row) => row.session !== from && threadServer(row.session) === server && takesMessages(row),
  );
  return highestFirst(others, sessionRecency).map(({ session, title, contact, network }) => ({
    session,
    name: contact?.name || title || session.slice(0, 8),
    network: network?.name ?? undefined,
  }));
}

/** The candidates whose name contains the query, ignoring accents and case. */
export const matchCandidates = (candidates: Candidate[], query: string): Candidate[] => {
  const wanted = searchFold(query.trim());
  return candidates.filter(({ name }) => searchFold(name).includes(wanted)).slice(0, maxShown);
};
