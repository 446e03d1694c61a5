import { type RefObject, useEffect, useEffectEvent } from 'react';
import type { MessageItem, TimelineItem } from '~/conversation/timeline/timeline';
import type { NewMessagesCounter } from '~/conversation/viewport/NewMessagesCounter';
import { holdScreenOn } from '~/core/native/screen';
import { useFollowAlongOn } from '~/core/thread/spoken/followAlong';
import { useStore } from '~/lib/store';
import { setFollowState } from '~/shell/start/screen/voiceContext';
import { useIsDraggingSentence } from '~/speech/follow/sentenceDrag';
import type { FollowAlongScroller } from './FollowAlongScroller';
import { type FollowState, notFollowing } from './ReadingFollower';

const isLive = (item: TimelineItem): item is MessageItem => item.kind === 'message' && item.live !== null;

interface ReadingFollowInput {
  scroller: RefObject<FollowAlongScroller | undefined>;
  counter: NewMessagesCounter;
  items: TimelineItem[];
  state: FollowState;
}

/** Tells the scroller which reply is read aloud, and the rest of the app whether the view follows it. */
export function useReadingFollow({ scroller, counter, items, state }: ReadingFollowInput) {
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
