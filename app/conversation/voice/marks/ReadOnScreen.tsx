import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import type { MessageItem, TimelineItem } from '~/conversation/timeline/timeline';
import { type Span, visibleBand } from '~/conversation/viewport/distance';
import { findRow } from '~/conversation/viewport/jumpToMessage';
import { markIdsSeen } from '~/core/api/speech/heard';
import { messageText } from '~/core/model/messages';
import { useFeature } from '~/core/net/features/featureHooks';
import { serverOf } from '~/core/net/routing/threadServers';
import type { Id } from '~/lib/data/fields';
import { boxIfDrawn } from '~/lib/dom/layout';
import { type ReadableStore, useStore } from '~/lib/store';
import { unspaced } from '~/lib/text';
import { isAskedFor } from '~/speech/store/playUnheard';

const slicePx = 120;
const wordsPerSecond = 4;
const shortestReadS = 1.5;
const mostCreditS = 1;
/** Scrolling by more than this fraction of the view between two ticks is too fast for reading. */
const fastestScroll = 1 / 3;

/** Chinese and Japanese words have no blanks between them, and two characters on average. */
const word = new RegExp(`[${unspaced}]{1,2}|[^\\s${unspaced}]+`, 'gu');

const readingSeconds = (words: number) => Math.max(shortestReadS, words / wordsPerSecond);
const messageWordCount = ({ message }: MessageItem) => messageText(message).match(word)?.length ?? 0;

/** What the user sees of a conversation at one moment. */
interface Screen {
  scrollTop: number;
  height: number;
  /** The part in which messages are visible. */
  band: Span;
  row(messageId: string): Span | undefined;
}

/** The spoken id of a reply that waits to be heard. */
function unheardId(item: TimelineItem): Id | undefined {
  if (item.kind !== 'message' || item.live || item.message.role !== 'assistant') return undefined;
  const { spoken } = item.message;
  return spoken?.unheard && !spoken.live ? spoken.id : undefined;
}

/** Reports an unheard reply as seen once every slice of its row has been on screen long enough to read it. */
export class ReadOnScreenMarker {
  /** By spoken id: the seconds that each slice has been fully visible. */
  private readonly accrued = new Map<Id, number[]>();
  private readonly reported = new Set<Id>();
  private lastScrollTop: number | undefined;

  /** Credits the time since the last tick. `screen` is null while the user isn't looking. */
  tick(seconds: number, screen: Screen | null, items: TimelineItem[], report: (ids: Id[]) => Promise<unknown>): void {
    const previous = this.lastScrollTop;
    this.lastScrollTop = screen?.scrollTop;
    if (!screen || Math.abs(screen.scrollTop - (previous ?? screen.scrollTop)) > screen.height * fastestScroll) return;

    const ready: Id[] = [];
    for (const item of items) {
      const id = unheardId(item);
      if (id === undefined || item.kind !== 'message' || this.reported.has(id)) continue;
      if (this.credit(id, item, screen, Math.min(seconds, mostCreditS))) ready.push(id);
    }
    if (!ready.length) return;
    for (const id of ready) this.reported.add(id);
    report(ready).catch(() => {
      for (const id of ready) this.reported.delete(id);
    });
  }

  /** Returns whether the whole reply has now had its reading time. */
  private credit(id: Id, item: MessageItem, { band, row }: Screen, seconds: number): boolean {
    const box = row(item.message.id);
    if (!box || box.bottom <= Math.max(box.top, band.top) || box.top >= band.bottom) return false;
    const count = Math.ceil((box.bottom - box.top) / slicePx);
    const height = (box.bottom - box.top) / count;
    const before = this.accrued.get(id) ?? [];
    const slices = Array.from({ length: count }, (_, at) => {
      const top = box.top + at * height;
      const isVisible = top >= band.top && top + height <= band.bottom + 1;
      return (before[at] ?? 0) + (isVisible ? seconds : 0);
    });
    this.accrued.set(id, slices);
    const share = readingSeconds(messageWordCount(item)) / count;
    return slices.every((time) => time >= share);
  }
}

const tickMs = 250;

/** `rows` remembers the elements, since searching a long conversation for one takes milliseconds. */
function readScreen(view: HTMLElement | null, rows: Map<string, HTMLElement | null>): Screen | null {
  if (!view || document.hidden || !document.hasFocus()) return null;
  const row = (id: string) => {
    if (!rows.get(id)?.isConnected) rows.set(id, findRow(view, id));
    const element = rows.get(id);
    // A sheet or a picture covers it.
    return element?.closest('[inert]') ? undefined : boxIfDrawn(element);
  };
  return { scrollTop: view.scrollTop, height: view.clientHeight, band: visibleBand(view), row };
}

interface ReadOnScreenProps {
  viewport: RefObject<HTMLElement | null>;
  timeline: ReadableStore<TimelineItem[]>;
}

/**
 * Marks unheard replies as heard once the user has read them on screen, where the server allows that. A component
 * without output rather than a hook of the view, which renders for every streamed word.
 */
export function ReadOnScreen({ viewport, timeline }: ReadOnScreenProps) {
  const [marker] = useState(() => new ReadOnScreenMarker());
  const session = useStore(timeline, (items) => items[0]?.session ?? '');
  const allowed = useFeature('mark_heard_seen') && session !== '';
  const enabled = useStore(timeline, (items) => allowed && items.some((item) => unheardId(item) !== undefined));

  const tick = useEffectEvent((seconds: number, rows: Map<string, HTMLElement | null>) =>
    marker.tick(
      seconds,
      readScreen(viewport.current, rows),
      timeline.get().filter((item) => item.kind === 'message' && !isAskedFor(session, item.message.at)),
      (ids) => markIdsSeen(ids, serverOf(session)),
    ),
  );
  useEffect(() => {
    if (!enabled) return;
    const rows = new Map<string, HTMLElement | null>();
    let lastAt = performance.now();
    const timer = setInterval(() => {
      const now = performance.now();
      tick((now - lastAt) / 1_000, rows);
      lastAt = now;
    }, tickMs);
    return () => clearInterval(timer);
  }, [enabled]);
  return null;
}
