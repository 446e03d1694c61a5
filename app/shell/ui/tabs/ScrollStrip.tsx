import { ChevronLeft, ChevronRight } from 'lucide-react';
import { type ReactNode, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { revealFocused, scrollMotion } from '~/lib/dom/layout';
import { Button } from '~/shell/ui/Button';
import './tabs.css';

const chosenKey = '[aria-pressed="true"], [aria-selected="true"], [aria-current]:not([aria-current="false"])';
/** Clear of an arrow and its fade. */
const marginPx = 52;
const slackPx = 2;
const arrowStep = (width: number) => 0.7 * width;

function revealChosen(row: Element): void {
  const key = row.querySelector(chosenKey)?.getBoundingClientRect();
  if (!key) return;
  const { left, right } = row.getBoundingClientRect();
  if (key.left < left + marginPx) row.scrollLeft += key.left - left - marginPx;
  else if (key.right > right - marginPx) row.scrollLeft += key.right - right + marginPx;
}

/** Calls `onChange` whenever what is hidden of the row may have changed. Returns a function that stops it. */
function watchOverflow(row: Element, onChange: () => void): () => void {
  const sizes = new ResizeObserver(onChange);
  const observeSizes = () => {
    sizes.disconnect();
    for (const element of [row, ...row.children]) sizes.observe(element);
  };
  const keys = new MutationObserver(observeSizes);
  observeSizes();
  keys.observe(row, { childList: true });
  row.addEventListener('scroll', onChange, { passive: true });
  return () => {
    sizes.disconnect();
    keys.disconnect();
    row.removeEventListener('scroll', onChange);
  };
}

interface ScrollStripProps {
  /** Any value that changes when another key becomes the pressed, selected or current one. */
  chosen?: unknown;
  /** Shows the row's end rather than its start, as far as the chosen key stays in view, until the user scrolls it. */
  startAtEnd?: boolean;
  /** How far an arrow scrolls, in px, given the visible width. */
  step?: (width: number) => number;
  className?: string;
  /** The arrows get it too, with "-left" and "-right". */
  testId?: string;
  /** One element: the row that holds the keys. */
  children: ReactNode;
}

/** Scrolls a row of keys sideways, keeps the chosen key in view, and shows an arrow where more are hidden. */
export function ScrollStrip(props: ScrollStripProps) {
  const { chosen, startAtEnd = false, step = arrowStep, className = '', testId, children } = props;
  const t = useTranslate();
  const touched = useRef(false);
  const strip = useRef<HTMLDivElement>(null);
  const [moreLeft, setMoreLeft] = useState(false);
  const [moreRight, setMoreRight] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: `chosen` signals that another key is marked in the DOM
  useLayoutEffect(() => {
    const row = strip.current?.firstElementChild;
    if (row) revealChosen(row);
  }, [chosen]);

  useEffect(() => {
    const row = strip.current?.firstElementChild;
    if (!row) return;
    return watchOverflow(row, () => {
      if (startAtEnd && !touched.current) {
        row.scrollLeft = row.scrollWidth;
        revealChosen(row);
      }
      setMoreLeft(row.scrollLeft > slackPx);
      setMoreRight(row.scrollWidth - row.clientWidth - row.scrollLeft > slackPx);
    });
  }, [startAtEnd]);

  const touch = () => {
    touched.current = true;
  };

  const scroll = (direction: 1 | -1) => {
    const row = strip.current?.firstElementChild;
    row?.scrollBy({ left: direction * step(row.clientWidth), behavior: scrollMotion() });
  };

  const arrow = { type: 'button', tabIndex: -1, 'aria-hidden': true } as const;
  return (
    <div
      ref={strip}
      className={classNames('scroll-strip', moreLeft && 'more-left', moreRight && 'more-right', className)}
      data-testid={testId}
      onPointerDown={touch}
      onWheel={touch}
      onFocusCapture={(event) => {
        touch();
        revealFocused(event);
      }}
    >
      {children}
      {moreLeft && (
        <Button
          className="scroll-strip-left"
          title={t('composer.toolsLeft')}
          data-testid={testId && `${testId}-left`}
          onClick={() => scroll(-1)}
          {...arrow}
        >
          <ChevronLeft size="1.2em" />
        </Button>
      )}
      {moreRight && (
        <Button
          className="scroll-strip-right"
          title={t('composer.toolsRight')}
          data-testid={testId && `${testId}-right`}
          onClick={() => scroll(1)}
          {...arrow}
        >
          <ChevronRight size="1.2em" />
        </Button>
      )}
    </div>
  );
}
