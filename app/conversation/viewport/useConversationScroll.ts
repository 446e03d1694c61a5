import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import type { MessageItem, TimelineItem } from '~/conversation/timeline/timeline';
import { holdScreenOn } from '~/core/native/screen';
import { useFollowAlongOn } from '~/core/thread/spoken/followAlong';
import { boxIfDrawn } from '~/lib/dom/layout';
import { useStore } from '~/lib/store';
import { sleep } from '~/lib/time';
import { setFollowState } from '~/shell/start/screen/voiceContext';
import { useIsDraggingSentence } from '~/speech/follow/sentenceDrag';
import { visibleBand } from './distance';
import { FollowAlongScroller } from './FollowAlongScroller';
import { findRow, type Jump, saveReaderPlace } from './jumpToMessage';
import { NewMessagesCounter } from './NewMessagesCounter';
import { type FollowState, notFollowing } from './ReadingFollower';
import { ScrollEdges } from './ScrollEdges';

const isLive = (item: TimelineItem): item is MessageItem => item.kind === 'message' && item.live !== null;

interface ReadingFollowInput {
  scroller: RefObject<FollowAlongScroller | undefined>;
  counter: NewMessagesCounter;
  items: TimelineItem[];
  state: FollowState;
}

/** Tells the scroller which reply is read aloud, and the rest of the app whether the view follows it. */
function useReadingFollow({ scroller, counter, items, state }: ReadingFollowInput) {
  const enabled = useFollowAlongOn();
  const item = items.findLast(isLive);
  const id = item?.message.id;
  const paused = item?.live?.paused ?? false;
  const pausedAt = paused && !item?.live?.estimated ? item?.live?.elapsed : undefined;
  const unseen = useStore(counter.news, () => counter.isNew(item));

  const tellScroller = useEffectEvent(() => {
    // The counter has taken the new items after `unseen` was rendered, so it is asked again.
    const isNew = counter.isNew(item);
    // Following leaves the bottom, where the reply to the user's own message would start to count as new.
    if (item && enabled && !isNew) counter.see(item);
    scroller.current?.follower.setReading({ id, paused, pausedAt, enabled, unseen: isNew });
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: the values that `tellScroller` passes on
  useEffect(() => tellScroller(), [id, paused, pausedAt, enabled, unseen]);

  const dragging = useIsDraggingSentence();
  useEffect(() => {
    if (dragging) scroller.current?.follower.attach();
  }, [scroller, dragging]);

  useEffect(() => {
    setFollowState(state);
    return () => setFollowState(notFollowing);
  }, [state]);

  const keepsScreenOn = enabled && id !== undefined && !paused;
  useEffect(() => {
    if (!keepsScreenOn) return;
    holdScreenOn(true);
    return () => holdScreenOn(false);
  }, [keepsScreenOn]);

  return { detached: state.detached && !unseen, readingIsNew: enabled && unseen };
}

interface ConversationScrollInput {
  viewport: RefObject<HTMLElement | null>;
  items: TimelineItem[];
  isRunning: boolean;
  jumpTo?: Jump | null;
  /** The entry in the history to which the user may come back. */
  historyKey: string;
}

/** Replies still count as the answer to the user's message this long after the turn ended. */
const answeringMs = 5_000;

/** How long newly loaded rows need for their layout. */
const settleMs = 150;

const checkMs = 500;
/** A row is read once this much of it shows. */
const insightPx = 24;

/** Whether an item's row starts above the footer. */
function isInSight(view: HTMLElement, item: TimelineItem): boolean {
  const row = item.kind === 'message' ? findRow(view, item.message.id) : null;
  const top = boxIfDrawn(row)?.top ?? Number.POSITIVE_INFINITY;
  return top < visibleBand(view).bottom - insightPx;
}

export type ConversationScroll = ReturnType<typeof useConversationScroll>;

/** Connects a conversation's view to its scroller, and counts the new messages below the user's position. */
export function useConversationScroll(input: ConversationScrollInput) {
  const { viewport, items, isRunning, jumpTo, historyKey } = input;
  const scroller = useRef<FollowAlongScroller>(undefined);
  const [counter] = useState(() => new NewMessagesCounter());
  const [edges] = useState(() => new ScrollEdges());
  const [atFoot, setAtFoot] = useState(true);
  const [follow, setFollow] = useState(notFollowing);
  const liveText = useRef<HTMLDivElement>(null);
  const news = useStore(counter.news);
  const isEmpty = useEffectEvent(() => items.length === 0);

  // Apart from the scroller, and before it ends: a talk key changes the entry of the open page, and the view goes on as it is.
  useLayoutEffect(() => {
    if (!historyKey) return;
    const onLeave = () => saveReaderPlace(historyKey, scroller.current?.readerPlace);
    window.addEventListener('pagehide', onLeave);
    return () => {
      window.removeEventListener('pagehide', onLeave);
      onLeave();
    };
  }, [historyKey]);

  // Before the first paint, so that a conversation opens at its end.
  useLayoutEffect(() => {
    const view = viewport.current;
    if (!view) return;
    const started = new FollowAlongScroller(view, {
      spokenSentence: () => liveText.current?.querySelector('.sentence.now'),
      hasNews: () => counter.news.get() > 0,
      isEmpty: () => isEmpty(),
      onFootChange(isThere) {
        // What the user has before them as they leave is not new.
        if (!isThere) counter.leaveFoot((item) => isInSight(view, item));
        setAtFoot(isThere);
      },
      onFollowChange: setFollow,
    });
    scroller.current = started;
    const stopEdges = edges.follow(view);
    return () => {
      started.end();
      stopEdges();
    };
  }, [viewport, edges, counter]);

  useEffect(() => {
    counter.follow(items, atFoot, Date.now());
  }, [counter, items, atFoot]);

  const { detached, readingIsNew } = useReadingFollow({ scroller, counter, items, state: follow });

  const hasNews = news > 0;
  useEffect(() => {
    const view = viewport.current;
    if (!hasNews || !view) return;
    const check = () => counter.read((item) => isInSight(view, item), Date.now());
    const timer = setInterval(check, checkMs);
    view.addEventListener('scroll', check, { passive: true });
    return () => {
      clearInterval(timer);
      view.removeEventListener('scroll', check);
    };
  }, [viewport, counter, hasNews]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: every new row restarts the wait
  useEffect(() => {
    if (isRunning) return;
    const timer = setTimeout(() => counter.endAnswer(), answeringMs);
    return () => clearTimeout(timer);
  }, [counter, isRunning, items]);

  /** A message that was found after the user had gone on. */
  const [missed, setMissed] = useState<Jump>();
  useLayoutEffect(() => (jumpTo ? scroller.current?.toMessage(jumpTo, () => setMissed(jumpTo)) : undefined), [jumpTo]);
  const goToMissed = () => {
    setMissed(undefined);
    if (missed) scroller.current?.toMessage(missed);
  };

  const toFoot = () => {
    counter.seeAll();
    scroller.current?.toFoot();
  };
  const resume = () => scroller.current?.follower.resume();
  return {
    news,
    edges,
    /** Ends the search for a message that is to be shown. Absent while there is none. */
    stopLooking: jumpTo?.id === '' ? jumpTo.stop : undefined,
    /** Shows the message that the user has asked for, but not waited for. Who only comes back has asked for none. */
    goToMissed: missed && missed === jumpTo && !missed.place ? goToMissed : undefined,
    /** For the element of the reply being read aloud. */
    liveText,
    /** The user has scrolled away from the reply being read aloud. */
    detached,
    resume,
    toFoot,
    /** Goes to the new messages: to the spoken sentence if one of them is being read aloud. */
    toNews() {
      if (!readingIsNew) return toFoot();
      counter.seeAll();
      resume();
    },
    toTop: () => scroller.current?.toPlace(0),
    toRow: (row: HTMLElement) => scroller.current?.toRow(row),
    /** The user has sent something: its reply will not count as new. */
    awaitAnswer() {
      counter.awaitAnswer();
      // Before the first message, what is shown is a screen's own, and stays where it is.
      if (items.length) toFoot();
    },
    /** Keeps the rows in place while earlier messages are added above. Undefined if the user has moved on meanwhile. */
    async holdWhile(load: () => Promise<boolean>): Promise<boolean | undefined> {
      const loaded = await scroller.current?.holdWhile(load);
      if (loaded) await sleep(settleMs);
      return loaded;
    },
  };
}
