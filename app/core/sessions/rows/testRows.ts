import type { SessionRow } from '~/core/model/sessionRow';

/** A live thread of an agent, unless `fields` say otherwise. */
export const thread = (session: string, fields: Partial<SessionRow> = {}): SessionRow => ({
  session,
  title: session,
  live: true,
  at: 1_000,
  ...fields,
});

/** A chat with people. */
export const room = (session: string, fields: Partial<SessionRow> = {}) =>
  thread(session, { harness: 'matrix', live: false, ...fields });
