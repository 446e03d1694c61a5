/*
 * Builds rows whose fields all follow from the index, so two calls with the same arguments give
 * equal lists.
 */
import type { SessionRow } from '../../../app/core/model/sessionRow';

/**
 * Rows take these in turn: row 4 gets 'matrix', as 4 % 3 is 1.
 */
const harnesses = ['claude', 'matrix', 'codex'];

/** Conversations as a server lists them. */
export const benchSessions = (count: number, server = 'desk'): SessionRow[] =>
  Array.from({ length: count }, (_, at) => ({
    session: `${server}-${at}`,
    title: `Walk ${(at * 7_919) % count} along the harbour`,
    harness: harnesses[at % harnesses.length],
    live: at % 10 === 0,
    archived: at % 5 === 0,
    at: 1_700_000_000 + ((at * 7_919) % count) * 60,
    contact: { id: `person-${at % 90}`, name: `Person ${at % 90}` },
    recap: { text: 'The boats leave early.', at: 1_700_000_000 + at },
  }));
