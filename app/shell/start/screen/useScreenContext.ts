/*
 * Gathers what the user is doing into one report and hands it to the phone, and does nothing
 * outside the native app. A report goes out every second, and also when the speech state changes,
 * after a scroll and after a navigation. The time of the last scroll and the voice window live in
 * the module, so they outlast a remount of the hook.
 */
import { useEffect } from 'react';
import { useLocation } from 'react-router';
import { isNative } from '~/core/device/bridge';
import { setBlackContext } from '~/core/native/surfaces/blackScreen';
import { openPath } from '~/core/servers/serverBase';
import { isSpeaking, speechState } from '~/core/speech/speechState';
import { pageSelector } from '~/shell/pageSelectors';
import { followFlags, lastVoiceSentAt, nextVoiceWindow, noVoiceWindow } from './voiceContext';

const busyPaths = ['/pairing', '/welcome', '/device'];
const typing = 'textarea, input:not([type="checkbox"], [type="radio"], [type="button"], [type="range"])';

/**
 * Focus alone counts, so a pause between two keystrokes still keeps the screen on.
 */
function isTyping(): boolean {
  const focused = document.activeElement;
  return focused instanceof HTMLElement && (focused.isContentEditable || focused.matches(typing));
}

const isVideoPlaying = () => [...document.querySelectorAll('video')].some(({ paused }) => !paused);

/** Whether the user is doing something that must keep the screen on. */
const isBusyScreen = (path: string) =>
  busyPaths.includes(path) ||
  isTyping() ||
  document.documentElement.classList.contains('mic-open') ||
  document.querySelector(pageSelector.keepsScreenOn) !== null ||
  isVideoPlaying();

const sendEveryMs = 1_000;
const scrollEveryMs = 1_000;

/**
 * Zero means that nobody has scrolled yet, which is reported as -1.
 */
let scrolledAt = 0;
let voice = noVoiceWindow;

function sendContext(): void {
  if (!isNative()) return;
  const now = Date.now();
  const speaking = isSpeaking();
  const { following, detached } = followFlags();
  // Each report advances the window from its previous value, so it has to be stored again here.
  voice = nextVoiceWindow(voice, lastVoiceSentAt(), speaking, now);
  const context = {
    speaking,
    following: speaking && following,
    detached,
    scrolledAgo: scrolledAt ? now - scrolledAt : -1,
    voiceSent: !voice.done,
    busy: isBusyScreen(openPath()),
  };
  setBlackContext(context, scrolledAt);
}

function noteScroll({ target }: Event): void {
  // Dragging along the seek controls moves the playback, not the page.
  const isSeeking = target instanceof Element && target.closest('.seek-line, .seek-row');
  // These events come in quick bursts: after one noted at 5,000 ms, the next to count comes at
  // 6,000 or later.
  if (isSeeking || Date.now() - scrolledAt < scrollEveryMs) return;
  scrolledAt = Date.now();
  sendContext();
}

function followContext(): (() => void) | undefined {
  if (!isNative()) return;
  const stopped = new AbortController();
  // Capturing catches the event even if an element further in stops it, and a passive listener
  // can't hold up the scrolling. The signal removes both listeners at once.
  const listening = { capture: true, passive: true, signal: stopped.signal };
  // Listens for the user's own gestures instead of "scroll", which scrolling by code would fire as
  // well.
  for (const event of ['touchmove', 'wheel']) window.addEventListener(event, noteScroll, listening);
  const timer = setInterval(sendContext, sendEveryMs);
  const unsubscribe = speechState.subscribe(sendContext);
  return () => {
    stopped.abort();
    clearInterval(timer);
    unsubscribe();
  };
}

/** Reports the user's activity to the phone, which decides from it when the screen may go black. */
export function useScreenContext(): void {
  const { pathname } = useLocation();
  useEffect(followContext, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: reports again after each navigation
  useEffect(sendContext, [pathname]);
}
