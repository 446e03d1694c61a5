import { createStore, useStore } from '~/lib/store';
import { findAroundMessages, pageSelector } from './pageSelectors';

/** The conversation keeps a little more than 48 px, or the question while one is open. */
const stripPx = 49;
/** In a lower conversation, the floating keys cover its end wherever it is scrolled to. */
const lowStripPx = 140;
const leastListPx = 48;
/** Lists leave the conversation this share of the column. */
const textShare = 0.3;
/** The first words of a question show also while the user writes a message. */
const leastQuestionPx = 148;
/** What has given way comes back only where this much is free. In large letters, the header needs as much. */
const sparePx = 80;

/** What gives way once lists and boxes are as small as they can be, in this order. Style sheets follow `data-tight`. */
const concessions = ['quote', 'header', 'rest'];

/** The page's header shows its folded form, whatever the user chose. */
const tightHeader = createStore(false);
export const useTightHeader = () => useStore(tightHeader);

const offsetHeight = (element: HTMLElement | null) => element?.offsetHeight ?? 0;
const px = (length: string) => Number.parseFloat(length) || 0;

/** The height of a footer's content. The footer itself may be higher, while the player gives way to the box. */
function contentHeight(footer: HTMLElement): number {
  const { gridTemplateRows, rowGap, paddingTop, paddingBottom } = getComputedStyle(footer);
  const rows = gridTemplateRows.split(' ').map(px);
  return rows.reduce((sum, row) => sum + row + px(rowGap), 0) - px(rowGap) + px(paddingTop) + px(paddingBottom);
}

/** The heights of a column's parts now, in px. */
interface Parts {
  /** The composer with all that it could scroll to, without its text box. */
  composerRest: number;
  /** What is left for conversation, question and composer once open lists are as small as they can be. */
  free: number;
}

/**
 * The one owner of the height of a conversation's column. It measures the column itself, which may end above the window's
 * end, and shares it out anew whenever a part of it changes.
 */
class ThreadColumn {
  private readonly subscribers = new Set<() => void>();
  private sizes?: ResizeObserver;
  private lastFooter?: HTMLElement;
  private lastLists?: HTMLElement[];
  private known = '';
  /** How many concessions are made. */
  private tight = 0;
  private lastHeight = 0;
  private lastClaims = 0;

  constructor(private readonly root: HTMLElement) {}

  /** Calls back when the room for the text box or the question may have changed. Returns an unsubscribe function. */
  subscribe(changed: () => void): () => void {
    this.subscribers.add(changed);
    if (!this.sizes) this.observe();
    return () => {
      this.subscribers.delete(changed);
      if (this.subscribers.size) return;
      this.sizes?.disconnect();
      this.sizes = undefined;
      this.setTight(0);
    };
  }

  /** The most that the text box or the question may take. Where both show, the box leaves the question its first words. */
  room(part: HTMLElement): number {
    const parts = this.measure();
    if (!this.question?.contains(part)) return this.composerRoom(parts) - parts.composerRest;
    return parts.free - offsetHeight(this.composer) - offsetHeight(this.pauseKey);
  }

  private observe(): void {
    this.sizes = new ResizeObserver(() => this.share());
    for (const part of [this.root, this.thread, this.footer, this.composer]) if (part) this.sizes.observe(part);
  }

  /** The text box, the question and the pause key stand in it. Lists may also open above the messages. */
  private get footer(): HTMLElement | undefined {
    if (!this.lastFooter?.isConnected) this.lastFooter = findAroundMessages(pageSelector.footer, this.root)[0];
    return this.lastFooter;
  }

  private get thread() {
    return this.footer?.closest(pageSelector.thread);
  }

  private readonly find = (selector: string) => this.footer?.querySelector<HTMLElement>(selector) ?? null;

  private get box() {
    return this.find(pageSelector.composerText) as HTMLTextAreaElement | null;
  }

  private get composer() {
    return this.find(pageSelector.composer);
  }

  private get question() {
    return this.find(pageSelector.questionDock);
  }

  /** It stands above the question. */
  private get pauseKey() {
    return this.find(pageSelector.pauseKey);
  }

  /** Looked for again whenever the column is shared out, since one that opens or closes resizes other parts. */
  private get lists(): HTMLElement[] {
    this.lastLists ??= findAroundMessages(pageSelector.openLists, this.root);
    return this.lastLists;
  }

  private measure(): Parts {
    const { root, thread, footer, composer, question, lists } = this;
    const above = thread ? thread.getBoundingClientRect().top - root.getBoundingClientRect().top : 0;
    const hidden = composer ? composer.scrollHeight - composer.clientHeight : 0;
    const others = (footer ? contentHeight(footer) : 0) - offsetHeight(composer) - offsetHeight(question);
    const canShrink = lists.reduce((sum, list) => sum + Math.max(0, list.offsetHeight - leastListPx), 0);
    return {
      composerRest: offsetHeight(composer) + hidden - offsetHeight(this.box),
      free: root.clientHeight - above - others + canShrink,
    };
  }

  /** What the composer may take beside the conversation, or beside the question in its place. */
  private composerRoom({ free }: Parts): number {
    if (!this.question) return free - stripPx;
    return free - Math.min(leastQuestionPx, this.question.scrollHeight) - offsetHeight(this.pauseKey);
  }

  private share(): void {
    this.lastLists = undefined;
    const parts = this.measure();
    const composerRoom = this.composerRoom(parts);
    // On the root it would restyle every message.
    this.footer?.style.setProperty('--composer-room', `${Math.floor(composerRoom)}px`);
    const strip = parts.free - offsetHeight(this.composer) - offsetHeight(this.question);
    const lists = this.shareLists(strip - (this.question ? 0 : textShare * this.root.clientHeight));
    this.root.toggleAttribute('data-low', strip - lists < lowStripPx);
    this.concede(composerRoom - this.leastComposer(parts));
    // The box's own height is left out, or the two would measure each other for ever. Only a question depends on it.
    const composer = this.question ? offsetHeight(this.composer) : 0;
    const heights = [this.root.clientHeight, parts.free, composerRoom, parts.composerRest, composer];
    const known = heights.map(Math.round).join(' ');
    if (known === this.known) return;
    this.known = known;
    for (const changed of this.subscribers) changed();
  }

  /** Lets open lists take what is left, up to what their style sheets allow, and returns how much they do. */
  private shareLists(free: number): number {
    const { lists } = this;
    const contents = lists.map((list) => list.scrollHeight);
    // No layout until they have their new limits, or a list that is scrolled to its end would move.
    for (const list of lists) list.style.maxHeight = '';
    const wishes = lists.map((list, at) =>
      Math.max(0, Math.min(contents[at] ?? 0, px(getComputedStyle(list).maxHeight)) - leastListPx),
    );
    const wished = wishes.reduce((sum, wish) => sum + wish, 0);
    for (const [at, list] of lists.entries()) {
      const share = wished > free ? leastListPx + Math.max(0, free) * ((wishes[at] ?? 0) / wished) : undefined;
      list.style.maxHeight = share === undefined ? '' : `${Math.floor(share)}px`;
    }
    return Math.min(wished, Math.max(0, free));
  }

  /** What has given way comes back only at a change that the user sees anyway. With every change, it would come and go. */
  private concede(spare: number): void {
    const height = this.root.clientHeight;
    const claims = [this.question, this.box?.value, this.find(pageSelector.attachments)].filter(Boolean).length;
    const isRoomier = height > this.lastHeight || claims < this.lastClaims;
    this.lastHeight = height;
    this.lastClaims = claims;
    if (spare < 0 && this.tight < concessions.length) this.setTight(this.tight + 1);
    else if (isRoomier && spare >= sparePx) this.setTight(0);
    else return;
    // What it brings shows in the next frame, and may call for more.
    requestAnimationFrame(() => this.sizes && this.share());
  }

  /** The composer with two lines of a text. */
  private leastComposer({ composerRest }: Parts): number {
    const { box } = this;
    if (!box?.offsetHeight) return 0;
    const { lineHeight, paddingTop, paddingBottom } = getComputedStyle(box);
    return composerRest + 2 * px(lineHeight) + px(paddingTop) + px(paddingBottom);
  }

  private setTight(tight: number): void {
    this.tight = tight;
    const made = concessions.slice(0, tight);
    this.root.dataset.tight = made.join(' ');
    if (!this.root.matches(pageSelector.talkDock)) tightHeader.set(made.includes('header'));
  }
}

const columns = new WeakMap<HTMLElement, ThreadColumn>();

/** The column that an element stands in: a conversation's page, or its dock on another page. Undefined elsewhere. */
export function columnOf(part: HTMLElement): ThreadColumn | undefined {
  const root = part.closest<HTMLElement>(pageSelector.column);
  if (!root) return undefined;
  const column = columns.get(root) ?? new ThreadColumn(root);
  columns.set(root, column);
  return column;
}
