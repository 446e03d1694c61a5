import { type RefObject, useEffect, useRef, useState } from 'react';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { FollowAlongScroller } from '~/conversation/viewport/FollowAlongScroller';
import { HoldScrollPosition } from '~/conversation/viewport/holdScrollPosition';
import { JumpToMessage } from '~/conversation/viewport/jumpToMessage';
import { NewMessagesCounter } from '~/conversation/viewport/NewMessagesCounter';
import { useStore } from '~/lib/store';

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

/** Connects what moves a conversation's view with the view, and counts what is new below the reader. */
export function useConversationScroll({ viewport, items, isRunning, jumpTo }: ConversationScrollInput) {
  const scroller = useRef<FollowAlongScroller>(undefined);
  const [counter] = useState(() => new NewMessagesCounter());
  const [atFoot, setAtFoot] = useState(true);

  useEffect(() => {
    if (!viewport.current) return;
    const follow = new FollowAlongScroller(viewport.current, setAtFoot);
    scroller.current = follow;
    return () => follow.end();
  }, [viewport]);

  useEffect(() => {
    counter.follow(items, atFoot, Date.now());
  }, [counter, items, atFoot]);

  useEffect(() => {
    if (isRunning) return;
    const timer = setTimeout(() => counter.endAnswer(), answeringMs);
    return () => clearTimeout(timer);
  }, [counter, isRunning]);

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
    news: useStore(counter.news),
    toFoot,
    toPlace: (top: number) => scroller.current?.toPlace(top),
    /** The user has sent something: the reply to it will be no news. */
    awaitAnswer() {
      counter.awaitAnswer();
      toFoot();
    },
    /** Keeps the reader's place while earlier messages are put above it. */
    async holdWhile(load: () => Promise<boolean>) {
      if (!viewport.current) return;
      const hold = HoldScrollPosition(viewport.current);
      if (await load()) hold.release();
      else hold.stop();
    },
  };
}
