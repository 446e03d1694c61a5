import { isRoom } from '~/core/sessions/rowKinds';
import type { SessionRow } from '~/core/sessions/sessionRow';
import type { StateMap } from '~/core/sessions/states/states';
import { SpeechText } from './SpeechText';

/** One line of the briefing: a chat, or the summary at its end. */
export interface BriefingItem {
  kind: 'needs' | 'unread' | 'summary';
  session: string;
  /** The name that is said. */
  who: string;
  /** The same for all chats with one contact. */
  person: string;
  words: string;
  /** The whole line. */
  say: string;
}

interface BriefingSources {
  rows: SessionRow[];
  states: StateMap;
  unread(row: SessionRow): boolean;
  isArchived(row: SessionRow): boolean;
  titleOf(row: SessionRow): string;
}

const audioRowTime = (row: SessionRow) => row.recap?.at ?? row.at ?? 0;

function chatItem(kind: 'needs' | 'unread', row: SessionRow, title: string): BriefingItem {
  const who = isRoom(row) ? row.contact?.name || title || 'A chat' : title || 'A thread';
  const words = SpeechText(row.recap?.text ?? '');
  const say = `${who}${kind === 'needs' ? ' needs you' : ''}. ${words}`.trim();
  return { kind, session: row.session, who, person: row.contact?.id || row.session, words, say };
}

function summaryLine(quiet: number, afterChats: boolean): string {
  if (quiet === 0) return afterChats ? 'Nothing else.' : 'Nothing waiting.';
  return `${afterChats ? 'And ' : ''}${quiet} quiet ${quiet === 1 ? 'chat' : 'chats'}.`;
}

/** The chats that need the user, then the unread ones, each newest first, and then one line for all the rest. */
export function AudioBriefing({ rows, states, unread, isArchived, titleOf }: BriefingSources): BriefingItem[] {
  const open = rows.filter((row) => !isArchived(row) && !row.sealed).sort((a, b) => audioRowTime(b) - audioRowTime(a));
  const needsUser = (row: SessionRow) => row.live && states[row.session] === 'approval';
  const chats = [
    ...open.filter(needsUser).map((row) => chatItem('needs', row, titleOf(row))),
    ...open.filter((row) => !needsUser(row) && unread(row)).map((row) => chatItem('unread', row, titleOf(row))),
  ];
  const words = summaryLine(open.length - chats.length, chats.length > 0);
  return [...chats, { kind: 'summary', session: '', who: '', person: '', words, say: words }];
}

/** What is said before the first chat, as in "3 need you, 2 unread. "; empty when nothing waits. */
export function briefingOpening(items: BriefingItem[]): string {
  const count = (kind: BriefingItem['kind']) => items.filter((item) => item.kind === kind).length;
  const [needs, unread] = [count('needs'), count('unread')];
  const counts = [needs && `${needs} ${needs === 1 ? 'needs' : 'need'} you`, unread && `${unread} unread`];
  return needs || unread ? `${counts.filter(Boolean).join(', ')}. ` : '';
}
