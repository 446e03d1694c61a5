/*
 * Times how the menu's rows are built from a list of sessions, at two sizes whose lists are made
 * before the clock starts.
 */
import { defaultChatsView } from '~/sessions/chats/chatsView';
import { menuChats } from '~/sessions/chats/menuRows';
import type { SessionRow } from '../../../app/core/model/sessionRow';
import { compareTenths, type Figure } from '../figures';
import { benchSessions } from './sessions';

function list(sessions: SessionRow[]): void {
  const { rows } = menuChats(sessions, new Set(), {}, defaultChatsView, 'harbour');
  // A run that gave hardly any rows could look fast without doing the work.
  if (rows.length < 20) throw new Error('The menu lacks rows.');
}

/** The menu's conversations among 2,000, against ten times a tenth of them. */
export async function shellMenu(): Promise<Figure[]> {
  const few = benchSessions(200);
  const many = benchSessions(2_000);
  // Either reading goes through 10,000 sessions: 5 times 2,000 or 50 times 200.
  return [await compareTenths('shell.menu', { run: () => list(many), calls: 5 }, { run: () => list(few), calls: 50 })];
}
