import { searchFold } from '~/core/sessions/chats/matchWords';
import { knownSessions } from '~/core/sessions/knownSessions';
import { isArchived, isSealed } from '~/core/sessions/overrides';
import type { SessionRow } from '~/core/sessions/sessionRow';

const mostShown = 60;

/** A conversation that a message can go to. */
export interface Candidate {
  session: string;
  name: string;
  network?: string;
}

const usedAt = ({ recap, at }: SessionRow) => recap?.at ?? at ?? 0;

/** All conversations but one that take a message, the last used first. */
export const findCandidates = (from: string): Candidate[] =>
  knownSessions()
    .filter(
      ({ session, sealed, archived }) =>
        session !== from && !isSealed(session, sealed) && !isArchived(session, archived),
    )
    .sort((one, other) => usedAt(other) - usedAt(one))
    .map(({ session, title, contact, network }) => ({
      session,
      name: contact?.name || title || session.slice(0, 8),
      network: network?.name ?? undefined,
    }));

/** Those whose name holds the words, whatever their accents and capitals. */
export const matchCandidates = (candidates: Candidate[], query: string): Candidate[] => {
  const wanted = searchFold(query.trim());
  return candidates.filter(({ name }) => searchFold(name).includes(wanted)).slice(0, mostShown);
};
