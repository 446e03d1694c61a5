import {
  type KeyboardEvent,
  type ReactNode,
  type SyntheticEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type { Id } from '~/lib/data/fields';
import { afterVisible, failureMs, onPageVisibility } from '~/lib/dom/visibility';
import { isUserScroll } from '~/shell/bars/moments';
import { slop } from '~/shell/gestures/press';
import { swallowNextClick } from '~/shell/gestures/swallowClick';
import { useTapGuard } from './useTapGuard';
import './grantKeys.css';

const watchMs = 100;
/** Once the keys can be pressed and nothing scrolls, each look costs more than it brings: a press looks as well. */
const restMs = 500;

/** The left, top, right and bottom edges of a box. */
type Edges = readonly number[];

interface KeyPosition {
  onScreen: Edges;
  /** Where it is in the content that scrolls. Only a change of the layout changes that. */
  inContent: Edges;
  /** How far the page is scrolled. */
  page: number;
  /** The user scrolls, or has let go and it goes on. */
  scrolling: boolean;
}

/** How far the edge that moved most has moved. */
const distance = (one: Edges, other: Edges) =>
  Math.max(...one.map((edge, at) => Math.abs(edge - (other[at] ?? Number.NaN))));

function positionOf(element: Element): KeyPosition {
  const { left, top, right, bottom } = element.getBoundingClientRect();
  let [x, y] = [0, 0];
  for (let at = element.parentElement; at; at = at.parentElement) {
    x += at.scrollLeft;
    y += at.scrollTop;
  }
  return {
    onScreen: [left, top, right, bottom],
    inContent: [left + x, top + y, right + x, bottom + y],
    page: window.scrollY,
    scrolling: false,
  };
}

/** Where keys stand now, and whether anything but the user's scrolling has moved them there. */
function follow(last: KeyPosition, now: KeyPosition): { place: KeyPosition; moved: boolean } {
  const travelled = distance(now.onScreen, last.onScreen);
  // Only the user scrolls the page itself; the dock of a question also follows what is read aloud.
  const byUser = now.page !== last.page || isUserScroll(performance.now());
  const scrolling = travelled > 0 && (last.scrolling || byUser);
  if (scrolling) {
    // What stands still while the content behind it scrolls has another place in the content, but not on the screen.
    const moved = Math.min(travelled, distance(now.inContent, last.inContent)) >= slop;
    return { place: { ...now, scrolling }, moved };
  }
  // A finger misses no key for less. Measured from the old place, small moves add up.
  if (travelled < slop) return { place: { ...last, scrolling }, moved: false };
  return { place: now, moved: true };
}

interface GrantKeysProps {
  /** What the keys are about, such as a request's id. */
  of: Id;
  className?: string;
  /** One of them is at work. They ignore presses meanwhile, but keep the focus. */
  busy?: boolean;
  /** An `Outcome`, which takes the place of the keys. */
  outcome?: ReactNode;
  testId?: string;
  children: ReactNode;
}

/**
 * The keys that let somebody in or allow something. They ignore a press until they have stood at one place, with one
 * meaning, for long enough to be read: it was aimed at what stood there before.
 */
export function GrantKeys({ of, className = '', busy = false, outcome, testId, children }: GrantKeysProps) {
  const box = useRef<HTMLDivElement>(null);
  const place = useRef<KeyPosition>(undefined);
  const height = useRef(0);
  const { isEarly, restart } = useTapGuard(of);
  const [ready, setReady] = useState(false);

  const look = () => {
    if (!box.current) return;
    const now = positionOf(box.current);
    const next = follow(place.current ?? now, now);
    place.current = next.place;
    if (!outcome) height.current = box.current.offsetHeight;
    // Behind an overlay they can't be seen.
    if (next.moved || box.current.closest('[inert]')) restart();
    setReady(!isEarly());
  };
  const watch = useEffectEvent(look);
  const isSettled = useEffectEvent(() => !isEarly());
  const appear = useEffectEvent(restart);
  // biome-ignore lint/correctness/useExhaustiveDependencies: looks at once when `of` changes
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout>;
    let scrolledAt = Number.NEGATIVE_INFINITY;
    const isResting = () => isSettled() && performance.now() - scrolledAt > restMs;
    const lookOn = () => {
      watch();
      timer = setTimeout(lookOn, isResting() ? restMs : watchMs);
    };
    const onScroll = () => {
      const rested = isResting();
      scrolledAt = performance.now();
      if (!rested) return;
      clearTimeout(timer);
      lookOn();
    };
    lookOn();
    document.addEventListener('scroll', onScroll, { capture: true, passive: true });
    // Most moves come with a longer or shorter page. Those show at once.
    const sizes = new ResizeObserver(() => watch());
    sizes.observe(document.body);
    const unsubscribe = onPageVisibility(() => appear());
    return () => {
      clearTimeout(timer);
      document.removeEventListener('scroll', onScroll, { capture: true });
      sizes.disconnect();
      unsubscribe();
    };
  }, [of]);

  const isDone = Boolean(outcome);
  // The outcome may be smaller. What stands below must not slide up while the user may press once more.
  useLayoutEffect(() => {
    const style = box.current?.style;
    if (!isDone || !style) return;
    style.setProperty('min-height', `${height.current}px`);
    return afterVisible(failureMs, () => style.removeProperty('min-height'));
  }, [isDone]);

  const isIgnored = () => {
    look();
    return busy || isEarly();
  };
  const ignore = (event: SyntheticEvent) => {
    event.preventDefault();
    event.stopPropagation();
  };
  const onPointerDown = (event: SyntheticEvent) => {
    if (!isIgnored()) return;
    event.stopPropagation();
    // The release may come when the keys are ready.
    swallowNextClick();
  };
  const onKeyDown = (event: KeyboardEvent) => {
    if ((event.key === 'Enter' || event.key === ' ') && isIgnored()) ignore(event);
  };
  const onClick = (event: SyntheticEvent) => {
    if (isIgnored()) ignore(event);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset brings its own layout
    <div
      ref={box}
      role="group"
      data-testid={testId}
      className={`grant-keys ${className}`.trim()}
      aria-disabled={(!isDone && (busy || !ready)) || undefined}
      onPointerDownCapture={onPointerDown}
      onKeyDownCapture={onKeyDown}
      onClickCapture={onClick}
    >
      {outcome || children}
    </div>
  );
}
