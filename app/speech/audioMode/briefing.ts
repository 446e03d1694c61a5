import type { SessionRow } from '~/core/model/sessionRow';
import { isReminderDue } from '~/core/sessions/holds/holds';
import { isRoom, personKeyOf } from '~/core/sessions/rows/rowKinds';
import { isUnread } from '~/core/sessions/rows/rowTests';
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
import { collapseSpaces, cut, wholeWords } from '~/lib/text';

const spokenTextLimit = 400;

const blocks = new RegExp(`${blockStartMark}[^${blockEndMark}]*${blockEndMark}`, 'g');
const linkAddresses = new RegExp(`${linkUrlMark}[^${linkEndMark}]*`, 'g');
const writtenBareLinks = new RegExp(
  `${bareLinkStartMark}[^${bareLinkSpokenMark}${bareLinkEndMark}]*${bareLinkSpokenMark}`,
  'g',
);
const marks = new RegExp(`[${linkStartMark}${linkEndMark}${bareLinkStartMark}${bareLinkEndMark}]`, 'g');

/** Titles of people, which end in a full stop. */
const titles = 'dra?|mrs?|ms|prof|st|sra?|srta|hr|fr|mme|dott|sig';
/** Where a sentence ends. A full stop may also belong to a number, an initial or a title, or to "ca. 12". */
const sentenceEnd = new RegExp(
  `(?:(?<!\\p{N}|${wholeWords(`\\p{L}|${titles}`).source})\\.|[!?])(?=\\s(?!\\d))|[。！？]`,
  'giu',
);

function shorten(text: string, limit: number): string {
  if (text.length <= limit) return text;
  const start = cut(text, limit);
  const ends = [...start.matchAll(sentenceEnd)].map(({ index }) => index + 1);
  const end = ends.at(-1) ?? 0;
  if (end > limit / 2) return start.slice(0, end);
  const word = start.lastIndexOf(' ');
  return `${word > limit / 2 ? start.slice(0, word) : start}…`;
}

/** A reply's Markdown as a few plain sentences: without code, tables and addresses, and cut at a sentence's end. */
export function toSpeechText(markdown: string, limit = spokenTextLimit): string {
  const plain = toSpeakableText(markdown)
    .replace(blocks, ' ')
    .replace(linkAddresses, '')
    .replace(writtenBareLinks, '')
    .replace(marks, '');
  return shorten(collapseSpaces(plain), limit);
}

/** A chat as it is now. */
export interface BriefingItem {
  /** "quiet" once it waits for nothing. */
  kind: 'needs' | 'unread' | 'quiet';
  session: string;
  /** The name that is said. */
  who: string;
  /** Whom the chat is with. All chats with one contact have the same. */
  person: string;
  words: string;
  /** Another one for each question; absent without one. */
  question?: number;
  /** Another one for each message of the others. */
  message: number | string;
}

/** What waits in all chats now. */
export interface Briefing {
  /** Those that need the user, then the unread ones, each newest first. */
  waiting: BriefingItem[];
  /** How many wait for nothing. */
  quiet: number;
  /** The servers that have failed to tell their chats. */
  missing: string[];
  /** Some server has not told its chats yet, or has failed to: "Nothing waiting." would pass for the truth. */
  isPartial: boolean;
  find(session: string): BriefingItem | undefined;
}

interface BriefingSources extends Pick<Briefing, 'missing' | 'isPartial'> {
  rows: readonly SessionRow[];
  /** Since when each question waits, in seconds. */
  questions?: ReadonlyMap<string, number>;
}

const audioRowTime = (row: SessionRow) => row.recap?.at ?? row.at ?? 0;

export function buildBriefing({ rows, questions, ...known }: BriefingSources): Briefing {
  const isOpen = ({ session, archived, remind, sealed }: SessionRow) =>
    !sealed && (!archived || isReminderDue(session, remind));
  const open = () => rows.filter(isOpen);
  const questionOf = ({ live, session }: SessionRow) => (live ? questions?.get(session) : undefined);

  function kindOf(row: SessionRow): BriefingItem['kind'] {
    if (!isOpen(row)) return 'quiet';
    if (questionOf(row) !== undefined) return 'needs';
    return isUnread(row) ? 'unread' : 'quiet';
  }

  function itemOf(row: SessionRow): BriefingItem {
    const { session, title, contact, recap, last_from_you } = row;
    return {
      kind: kindOf(row),
      session,
      who: isRoom(row) ? contact?.name || title || 'A chat' : title || 'A thread',
      person: personKeyOf(row) || session,
      words: toSpeechText(recap?.text ?? ''),
      question: questionOf(row),
      // In a chat with people, the recap may be the user's own message.
      message: isRoom(row) && last_from_you ? '' : (recap?.at ?? recap?.text ?? ''),
    };
  }

  return {
    ...known,
    // Most readers look up a single chat.
    get waiting() {
      const waiting = open().filter((row) => kindOf(row) !== 'quiet');
      const newest = waiting.sort((a, b) => audioRowTime(b) - audioRowTime(a)).map(itemOf);
      return [...newest.filter(({ kind }) => kind === 'needs'), ...newest.filter(({ kind }) => kind === 'unread')];
    },
    get quiet() {
      return open().filter((row) => kindOf(row) === 'quiet').length;
    },
    find(session) {
      const row = rows.find((one) => one.session === session);
      return row && itemOf(row);
    },
  };
}

const listNames = new Intl.ListFormat('en');

export const missingNote = ({ missing }: Briefing) =>
  missing.length ? `I couldn’t get your chats from ${listNames.format(missing)}` : '';

/** What is said before the first chat, as in "3 need you, 2 unread. "; empty when nothing waits. */
export function briefingOpening(briefing: Briefing): string {
  const count = (kind: BriefingItem['kind']) => briefing.waiting.filter((item) => item.kind === kind).length;
  const [needs, unread] = [count('needs'), count('unread')];
  const counts = [needs && `${needs} ${needs === 1 ? 'needs' : 'need'} you`, unread && `${unread} unread`];
  const note = missingNote(briefing);
  return [
    note && `${note}, so this may be out of date. `,
    (needs || unread) && `${counts.filter(Boolean).join(', ')}. `,
  ]
    .filter(Boolean)
    .join('');
}

/** Whether there is something new for somebody who has heard of a chat as it `was`. */
const hasMovedOn = (was: BriefingItem, now: BriefingItem) =>
  (now.question !== undefined && was.question !== now.question) || (now.message !== '' && was.message !== now.message);

/**
 * The user's place among the chats that wait. They are looked up each time, so each is read as it is now. But their order
 * stays, and what comes meanwhile follows at the end: a list must not move under a user who can't see it.
 */
export class BriefingQueue {
  private index = 0;
  private items: BriefingItem[];
  private later: BriefingItem[] = [];
  /** The chats as the user has last heard of them. */
  private readonly known: Map<string, BriefingItem>;

  constructor(private readonly look: () => Briefing) {
    this.items = look().waiting;
    this.known = new Map(this.items.map((item) => [item.session, item]));
  }

  /** The current chat as it is now; none at the end. */
  get chat(): BriefingItem | undefined {
    return this.present(this.items[this.index]);
  }

  /** As in "2 of 5 · 1 for later". */
  get position(): string {
    const place = this.items[this.index] && `${this.index + 1} of ${this.items.length}`;
    return [place, this.later.length && `${this.later.length} for later`].filter(Boolean).join(' · ');
  }

  /** The line of the current chat, whose own words come second, or what there is to say at the end. */
  get line(): [own: string, quoted: string] {
    return this.chat ? this.lineOf(this.chat) : [this.summary(), ''];
  }

  /** The chat after the current one; none at the end. */
  get upcoming(): BriefingItem | undefined {
    return this.present(this.items[this.index + 1]);
  }

  /** What is said after the current chat. */
  get upcomingLine(): string {
    return this.upcoming ? this.lineOf(this.upcoming).join('') : this.summary();
  }

  /** Call it when the current chat is read. */
  markKnown(): void {
    if (this.chat) this.known.set(this.chat.session, this.chat);
  }

  /** Whether a chat has moved on since the user has heard of it, or no longer asks what they answer. */
  hasNews(session: string): boolean {
    const was = this.known.get(session);
    const now = this.look().find(session);
    return was !== undefined && now !== undefined && (was.question !== now.question || hasMovedOn(was, now));
  }

  /** Moves on; from the end back to the chats that were kept for later. */
  next(): 'moved' | 'backToLater' | 'end' {
    if (this.items[this.index] || this.findMore().length) {
      this.index = Math.min(this.index + 1, this.items.length);
      return 'moved';
    }
    if (this.later.length === 0) return 'end';
    this.items = this.later;
    this.later = [];
    this.index = 0;
    return 'backToLater';
  }

  /** At the end, goes on with the chats that have come or moved on meanwhile. Returns how many there are. */
  takeMore(): number {
    if (this.items[this.index]) return 0;
    const more = this.findMore();
    const others = this.items.filter((item) => !more.some(({ session }) => session === item.session));
    this.items = [...others, ...more];
    this.index = others.length;
    return more.length;
  }

  /** Puts the current chat off; the next one takes its place. False at the end. */
  keepForLater(): boolean {
    const item = this.items[this.index];
    if (!item) return false;
    this.later = [...this.later, item];
    this.items = this.items.filter((one) => one !== item);
    return true;
  }

  /** Moves to the first chat of the next or the previous person. False when there is none. */
  skipPerson(direction: 1 | -1): boolean {
    const { items } = this;
    const person = items[this.index]?.person;
    let at = this.index + direction;
    while (items[at] && items[at]?.person === person) at += direction;
    const reached = items[at];
    if (!reached) return false;
    while (items[at - 1]?.person === reached.person) at -= 1;
    this.index = at;
    return true;
  }

  private present(item: BriefingItem | undefined): BriefingItem | undefined {
    return item && (this.look().find(item.session) ?? { ...item, kind: 'quiet' });
  }

  private findMore(): BriefingItem[] {
    return this.look().waiting.filter((item) => {
      const was = this.known.get(item.session);
      return (!was || hasMovedOn(was, item)) && !this.later.some(({ session }) => session === item.session);
    });
  }

  private lineOf({ session, kind, who, words }: BriefingItem): [own: string, quoted: string] {
    const isOver = kind !== 'needs' && this.known.get(session)?.kind === 'needs';
    const need = kind === 'needs' ? ' needs you' : '';
    return [`${who}${isOver ? ' no longer needs you' : need}.`, words && ` ${words}`];
  }

  private summary(): string {
    const { quiet, isPartial } = this.look();
    const hadChats = this.known.size > 0;
    const nothing = hadChats ? 'Nothing else' : 'Nothing waiting';
    const others = `${hadChats ? 'And ' : ''}${quiet} quiet ${quiet === 1 ? 'chat' : 'chats'}`;
    return `${quiet ? others : nothing}${isPartial ? ' that I know of' : ''}.`;
  }
}
