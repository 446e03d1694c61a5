/*
 * Draws nothing: it hands the notices of threads other than the open one to the native screen, and
 * turns taps and swipes there into navigation. Both end in `openThread`, which dismisses the
 * thread's notices before it goes there. Swipes pass through the stack of left threads first,
 * which lives as long as the component.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { screenTick } from '~/core/native/haptics';
import { type NativeNotice, onNoticeTap, onThreadSwipe, setNativeNotices } from '~/core/native/surfaces/header';
import { threadInPath, threadPath } from '~/core/net/links/threadLinks';
import { dismissNotice, type Notice, noticeList, useNotices } from '~/core/sessions/seen/noticeList';
import { spokenSession } from '~/core/speech/speechState';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { setBlackSession } from '~/shell/bars/screenOff/blackReport';
import { noticeLabel, noticeTitle } from './noticeLabel';
import { stopReading } from './steerSpeech';

/** Remembers the threads that the user swiped away from, so that swiping back revisits them. */
export function createThreadSwipes() {
  // The last one left is at the end. With `a`, `b` in it and `b` open, a swipe back drops `b` and
  // returns `a`.
  const left: string[] = [];
  return {
    /** The thread that a swipe leads to, if any. */
    target(next: boolean, open: string, newest: string | undefined): string | undefined {
      if (next) {
        if (!newest || newest === open) return undefined;
        if (open) left.push(open);
        return newest;
      }
      while (left.length) {
        const last = left.pop();
        if (last !== open) return last;
      }
      return undefined;
    },
  };
}

/** The notices as the phone shows them. */
const nativeItems = (t: Translate, notices: Notice[], open: string): NativeNotice[] =>
  notices
    .filter(({ session }) => session !== open)
    .map((notice) => ({ text: `${noticeLabel(t, notice)} · ${noticeTitle(notice)}`, session: notice.session }));

/** Mirrors the notices to the phone's native screen, and handles the user's actions there. */
export function NativeNoticeMirror(): null {
  const t = useTranslate();
  const navigate = useNavigate();
  const open = threadInPath(useLocation().pathname)?.session ?? '';
  const items = nativeItems(t, useNotices(), open);
  const [swipes] = useState(createThreadSwipes);

  // Has no dependency list because `items` is a new array on each render. Clearing is an effect of
  // its own, so that it happens on unmount and not between two updates.
  useEffect(() => setNativeNotices(items, open));
  useEffect(() => () => setNativeNotices([]), []);
  useEffect(() => setBlackSession(open), [open]);

  const openThread = (session: string) => {
    for (const notice of noticeList.get()) if (notice.session === session) dismissNotice(notice.id);
    // A tap for the thread that is already open replaces its entry, so that Back doesn't lead to
    // the same thread again.
    void navigate(threadPath(session), { replace: session === open });
  };
  // Effect events see the `open` and `items` of the latest render, though the listeners below
  // subscribe just once.
  const onTap = useEffectEvent(openThread);
  const onSwipe = useEffectEvent((next: boolean) => {
    const target = swipes.target(next, open, items[0]?.session);
    if (!target) {
      screenTick();
      return;
    }
    // Speech goes on if it belongs to the thread being opened. Otherwise it is told to stop, and a
    // failure of that doesn't keep the thread from opening.
    const spoken = spokenSession();
    if (spoken && spoken !== target) stopReading(spoken).catch(() => {});
    openThread(target);
  });
  useEffect(() => {
    const stops = [onNoticeTap((session) => onTap(session)), onThreadSwipe((next) => onSwipe(next))];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);
  return null;
}
