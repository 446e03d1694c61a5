import { post } from '../../http/route';
import { defineSubject } from '../../subject';

/** When a room tells the others that the user has read their messages. */
export const readReceipts = defineSubject({
  state: () => ({
    /** By session: the newest message that the others know to be read. */
    upTo: new Map<string, string | undefined>(),
  }),
  routes: ({ upTo }, server) => [
    post('/session/read', ({ body }) => {
      const { row, messages } = server.thread(body.session);
      if (body.mode) {
        row.read_receipts_own = body.mode !== 'default';
        row.read_receipts = row.read_receipts_own ? body.mode : 'open';
      }
      const mode = row.read_receipts ?? 'open';
      if (body.why === 'button' || (body.why && mode === 'open')) upTo.set(row.session, messages.at(-1)?.id);
      return { mode, own: row.read_receipts_own === true, up_to: upTo.get(row.session) };
    }),
  ],
});
