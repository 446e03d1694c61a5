import { localChatIdOf } from '~/core/phone/rooms/localChats';
import { isLocalChat } from '~/core/sessions/ids';
import { isLocalRow } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { translate } from '~/i18n/runtime';
import { postedNames } from './postChats';

/** What the user has set on the server for a chat of this phone. */
const serverFields = [
  'archived',
  'archived_at',
  'sealed',
  'speech',
  'speech_own',
  'priority',
  'read_receipts',
  'read_receipts_own',
  'top',
  'quiet',
  'quiet_rule',
  'muted',
  'remind',
  'reminded',
  'tags',
  'issue',
  'kind',
  'device',
  'device_name',
] as const satisfies (keyof SessionRow)[];

/** Merges the phone's and the server's row for a chat. */
function joinRows(phone: SessionRow, server: SessionRow, posted: string | undefined): SessionRow {
  const present = serverFields.filter((field) => server[field] !== undefined);
  return {
    ...phone,
    ...Object.fromEntries(present.map((field) => [field, server[field]])),
    // A title that is not the one this phone has posted was given by the user.
    title: server.title && server.title !== posted ? server.title : phone.title,
    marked_unread: phone.marked_unread || server.marked_unread,
    local: true,
  };
}

/** A chat that another phone carries. */
const elsewhere = (row: SessionRow): SessionRow => ({
  ...row,
  harness: 'matrix',
  local: true,
  title: row.title || row.network?.name || translate('messages.onThisPhone'),
});

/** The servers' conversations and the phone's in one list. A chat that both know is one row, the phone's. */
export function mergeLocalChats(server: SessionRow[], phone: SessionRow[]): SessionRow[] {
  if (!server.some(isLocalRow)) return phone.length ? [...server, ...phone] : server;
  const locals = new Map(server.filter(({ session }) => isLocalChat(session)).map((row) => [row.session, row]));
  const names = postedNames();
  const joined = phone.map((row) => {
    const id = localChatIdOf(row.session) ?? '';
    const known = locals.get(id);
    locals.delete(id);
    return known ? joinRows(row, known, names.get(id)) : row;
  });
  const left = server.flatMap((row) => {
    if (!isLocalChat(row.session)) return row;
    return locals.has(row.session) ? elsewhere(row) : [];
  });
  return [...left, ...joined];
}
