import { type RefObject, useEffect, useRef, useState } from 'react';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { useStore } from '~/lib/store';
import { sleep } from '~/lib/time';
import { FollowAlongScroller } from './FollowAlongScroller';
import { HoldScrollPosition } from './holdScrollPosition';
import { findRow, JumpToMessage } from './jumpToMessage';
import { NewMessagesCounter } from './NewMessagesCounter';
import { ScrollEdges } from './ScrollEdges';

/** A message to bring into view; another `n` asks for the same one again. */
export interface Jump {
  id: string;
  n: number;
}

interface ConversationScrollInput {
  viewport: RefObject<HTMLElement | null>;
  items: TimelineItem[];
  isRunning: boolean;
  jumpTo?: Jump | null;
}

/** The answer to the user's own words stays theirs this long after the agent has ended. */
const answeringMs = 5_000;

/** How long rows that were just put above need to stand. */
const settleMs = 150;

const lookMs = 500;
/** A row is read once this much of it shows. */
const insightPx = 24;

/** Whether the row of an item begins above the end of what the reader sees. */
function isInSight(view: HTMLElement, item: TimelineItem): boolean {
  const row = item.kind === 'message' && findRow(view, item.message.id);
  const end = view.querySelector('.footer')?.getBoundingClientRect().top ?? view.getBoundingClientRect().bottom;
  return row ? row.getBoundingClientRect().top < end - insightPx : false;
}

export type ConversationScroll = ReturnType<typeof useConversationScroll>;

/** Connects what moves a conversation's view with the view, and counts what is new below the reader. */
export function useConversationScroll({ viewport, items, isRunning, jumpTo }: ConversationScrollInput) {
  const scroller = useRef<FollowAlongScroller>(undefined);
  const [counter] = useState(() => new NewMessagesCounter());
  const [edges] = useState(() => new ScrollEdges());
  const [atFoot, setAtFoot] = useState(true);
  const news = useStore(counter.news);

  useEffect(() => {
    if (!viewport.current) return;
    const follow = new FollowAlongScroller(viewport.current, setAtFoot);
    scroller.current = follow;
    const leave = edges.follow(viewport.current);
    return () => {
      follow.end();
      leave();
    };
  }, [viewport, edges]);

  useEffect(() => {
    counter.follow(items, atFoot, Date.now());
  }, [counter, items, atFoot]);

  const hasNews = news > 0;
  useEffect(() => {
    const view = viewport.current;
    if (!hasNews || !view) return;
    const look = () => counter.read((item) => isInSight(view, item), Date.now());
    const timer = setInterval(look, lookMs);
    view.addEventListener('scroll', look, { passive: true });
    return () => {
      clearInterval(timer);
      view.removeEventListener('scroll', look);
    };
  }, [viewport, counter, hasNews]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the wait begins anew with every new row
  useEffect(() => {
    if (isRunning) return;
    const timer = setTimeout(() => counter.endAnswer(), answeringMs);
    return () => clearTimeout(timer);
  }, [counter, isRunning, items]);

  useEffect(() => {
    if (!jumpTo || !viewport.current) return;
    scroller.current?.leaveFoot();
    return JumpToMessage(viewport.current, jumpTo.id);
  }, [viewport, jumpTo]);

  const toFoot = () => {
    counter.seeAll();
    scroller.current?.toFoot();
  };
  return {
    news,
    edges,
    toFoot,
    toTop: () => scroller.current?.toPlace(0),
    toRow: (row: HTMLElement) => scroller.current?.toRow(row),
    /** The user has sent something: the reply to it will be no news. */
    awaitAnswer() {
      counter.awaitAnswer();
      toFoot();
    },
    /** Keeps the reader's place while earlier messages are put above it. Answers whether any came. */
    async holdWhile(load: () => Promise<boolean>): Promise<boolean> {
      if (!viewport.current) return false;
      const hold = HoldScrollPosition(viewport.current);
      const loaded = await load();
      if (loaded) hold.release();
      else hold.stop();
      return loaded;
    },
    /** The same for a jump that goes on from there: the place is let go as soon as the new rows stand. */
    async loadAbove(load: () => Promise<boolean>): Promise<boolean> {
      if (!viewport.current) return false;
      const hold = HoldScrollPosition(viewport.current);
      const loaded = await load();
      if (loaded) await sleep(settleMs);
      hold.stop();
      return loaded;
    },
  };
}
