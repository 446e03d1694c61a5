import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { cachedStates } from '~/core/cache/lists';
import { serverStatus } from '~/core/net/routing/serverStatus';
import { serversInUse } from '~/core/pairing/pairings';
import { isReminderDue } from '~/core/sessions/holds/holds';
import { isOverdue } from '~/core/sessions/reads/lastAnswers';
import type { StateMap } from '~/core/sessions/reads/states';
import { useSessionStates } from '~/core/sessions/reads/states';
import { isRoom } from '~/core/sessions/rows/rowKinds';
import { isUnread } from '~/core/sessions/rows/rowTests';
import type { SessionRow } from '~/core/sessions/rows/sessionRow';
import { useSessions } from '~/core/sessions/sessions';
import {
  bareLinkEndMark,
  bareLinkSpokenMark,
  bareLinkStartMark,
  blockEndMark,
  blockStartMark,
  linkEndMark,
  linkStartMark,
  linkUrlMark,
  toSpeakableText,
} from '~/core/thread/spoken/speakable';
import { collapseSpaces } from '~/lib/text';

const spokenTextLimit = 400;

const blocks = new RegExp(`${blockStartMark}[^${blockEndMark}]*${blockEndMark}`, 'g');
const linkAddresses = new RegExp(`${linkUrlMark}[^${linkEndMark}]*`, 'g');
const writtenBareLinks = new RegExp(
  `${bareLinkStartMark}[^${bareLinkSpokenMark}${bareLinkEndMark}]*${bareLinkSpokenMark}`,
  'g',
);
const marks = new RegExp(`[${linkStartMark}${linkEndMark}${bareLinkStartMark}${bareLinkEndMark}]`, 'g');

function shorten(text: string): string {
  if (text.length <= spokenTextLimit) return text;
  const start = text.slice(0, spokenTextLimit);
  const sentenceEnd = Math.max(...['. ', '? ', '! '].map((mark) => start.lastIndexOf(mark)));
  return sentenceEnd > spokenTextLimit / 2 ? start.slice(0, sentenceEnd + 1) : `${start.replace(/ \S*$/, '')}…`;
}

/** A reply's Markdown as a few plain sentences: without code, tables and addresses, and cut at a sentence's end. */
export function toSpeechText(markdown: string): string {
  const plain = toSpeakableText(markdown)
    .replace(blocks, ' ')
    .replace(linkAddresses, '')
    .replace(writtenBareLinks, '')
    .replace(marks, '');
  return shorten(collapseSpaces(plain));
}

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
}

const audioRowTime = (row: SessionRow) => row.recap?.at ?? row.at ?? 0;

function chatItem(kind: 'needs' | 'unread', row: SessionRow, title: string): BriefingItem {
  const who = isRoom(row) ? row.contact?.name || title || 'A chat' : title || 'A thread';
  const words = toSpeechText(row.recap?.text ?? '');
  const say = `${who}${kind === 'needs' ? ' needs you' : ''}. ${words}`.trim();
  return { kind, session: row.session, who, person: row.contact?.id || row.session, words, say };
}

function summaryLine(quiet: number, afterChats: boolean): string {
  if (quiet === 0) return afterChats ? 'Nothing else.' : 'Nothing waiting.';
  return `${afterChats ? 'And ' : ''}${quiet} quiet ${quiet === 1 ? 'chat' : 'chats'}.`;
}

/** The chats that need the user, then the unread ones, each newest first, and then one line for all the rest. */
export function buildBriefing({ rows, states, unread, isArchived }: BriefingSources): BriefingItem[] {
  const open = rows.filter((row) => !isArchived(row) && !row.sealed).sort((a, b) => audioRowTime(b) - audioRowTime(a));
  const needsUser = (row: SessionRow) => row.live && states[row.session] === 'approval';
  const chats = [
    ...open.filter(needsUser).map((row) => chatItem('needs', row, row.title)),
    ...open.filter((row) => !needsUser(row) && unread(row)).map((row) => chatItem('unread', row, row.title)),
  ];
  const words = summaryLine(open.length - chats.length, chats.length > 0);
  return [...chats, { kind: 'summary', session: '', who: '', person: '', words, say: words }];
}

const listNames = new Intl.ListFormat('en');

/**
 * What is said before the first chat, as in "3 need you, 2 unread. "; empty when nothing waits. `missing` names the
 * servers that have not told their chats: without that, "Nothing waiting." would pass for the truth.
 */
export function briefingOpening(items: BriefingItem[], missing: string[] = []): string {
  const count = (kind: BriefingItem['kind']) => items.filter((item) => item.kind === kind).length;
  const [needs, unread] = [count('needs'), count('unread')];
  const counts = [needs && `${needs} ${needs === 1 ? 'needs' : 'need'} you`, unread && `${unread} unread`];
  return [
    missing.length && `I couldn’t get your chats from ${listNames.format(missing)}, so this may be out of date. `,
    (needs || unread) && `${counts.filter(Boolean).join(', ')}. `,
  ]
    .filter(Boolean)
    .join('');
}

/** The user's place in a briefing, and the chats that were put off until its end. */
export class BriefingQueue {
  private index = 0;
  private later: BriefingItem[] = [];

  constructor(private items: BriefingItem[] = []) {}

  get current(): BriefingItem | undefined {
    return this.items[this.index];
  }

  get upcoming(): BriefingItem | undefined {
    return this.items[this.index + 1];
  }

  /** The current item, unless it is the summary. */
  get chat(): BriefingItem | undefined {
    return this.current?.kind === 'summary' ? undefined : this.current;
  }

  /** As in "2 of 5 · 1 for later". */
  get position(): string {
    const place = this.chat && `${this.index + 1} of ${this.items.length - 1}`;
    return [place, this.later.length && `${this.later.length} for later`].filter(Boolean).join(' · ');
  }

  /** Moves on; from the summary back to the chats that were kept for later. */
  next(): 'moved' | 'backToLater' | 'end' {
    if (this.upcoming) {
      this.index += 1;
      return 'moved';
    }
    if (this.later.length === 0) return 'end';
    this.items = [...this.later, ...this.items.slice(-1)];
    this.later = [];
    this.index = 0;
    return 'backToLater';
  }

  /** Puts the current chat off; the next item takes its place. False on the summary. */
  keepForLater(): boolean {
    const { chat } = this;
    if (!chat) return false;
    this.later = [...this.later, chat];
    this.items = this.items.filter((item) => item !== chat);
    return true;
  }

  /** Moves to the first chat of the next or the previous person. False when there is none. */
  skipPerson(direction: 1 | -1): boolean {
    const { items, current } = this;
    let at = this.index;
    while (items[at] && items[at]?.person === current?.person) at += direction;
    const reached = items[at];
    if (!reached || reached.kind === 'summary') return false;
    while (items[at - 1]?.person === reached.person) at -= 1;
    this.index = at;
    return true;
  }
}

const statesWaitMs = 4_000;

const rowTests = {
  isArchived: ({ session, archived, remind }: SessionRow) => archived === true && !isReminderDue(session, remind),
  unread: isUnread,
};

/** The names of the servers whose chats may have changed since they last answered. */
const missingServers = (isCurrentMissing: boolean) =>
  serversInUse()
    .filter(({ base, current }) => (current ? isCurrentMissing : serverStatus(base) || isOverdue(base)))
    .map(({ name }) => name);

/**
 * Calls back once with the briefing, when the chats and their states are known or the states took too long, and with the
 * names of the servers that are missing.
 */
export function useAudioBriefing(onBriefing: (items: BriefingItem[], missing: string[]) => void): void {
  const { sessions, loading, error } = useSessions();
  const states = useSessionStates();
  const [waited, setWaited] = useState(false);
  const briefed = useRef(false);
  const deliver = useEffectEvent(() =>
    onBriefing(buildBriefing({ rows: sessions, states, ...rowTests }), missingServers(error !== '')),
  );

  useEffect(() => {
    const timer = setTimeout(() => setWaited(true), statesWaitMs);
    return () => clearTimeout(timer);
  }, []);

  useEffect(() => {
    const statesKnown = Object.keys(states).length > 0 || cachedStates()?.sessions.length === 0;
    if (briefed.current || loading || !(statesKnown || waited)) return;
    briefed.current = true;
    deliver();
  }, [loading, states, waited]);
}
