import { type RefObject, useEffect, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { scrollMotion } from '~/lib/dom/layout';
import { Key } from '~/shell/ui/Key';
import { useReadingText } from './readingMatch';

const sparePx = 4;
const gapPx = 8;

/** The form's keys stick to the bottom of the dock and cover this much of it. */
const coveredPx = (dock: HTMLElement | null) => dock?.querySelector('.question-keys')?.clientHeight ?? 0;

function showReading(dock: HTMLElement): void {
  const read = dock.querySelector('.reading')?.getBoundingClientRect();
  const box = dock.getBoundingClientRect();
  const height = box.height - coveredPx(dock);
  if (!read || (read.top >= box.top + sparePx && read.bottom <= box.top + height - sparePx)) return;
  const above = Math.max(gapPx, Math.min(height - read.height - gapPx, height / 4));
  dock.scrollTo({ top: Math.max(0, dock.scrollTop + read.top - box.top - above), behavior: scrollMotion() });
}

/** Keeps the part of a docked question that is being read aloud in view, until the user scrolls the dock. */
export function CardFollow({ dock }: { dock: RefObject<HTMLElement | null> }) {
  const t = useTranslate();
  const sentence = useReadingText();
  const isReading = sentence !== '';
  /** Where the pill floats, once the user has scrolled. */
  const [detached, setDetached] = useState<{ bottom: number }>();
  if (detached && !isReading) setDetached(undefined);

  useEffect(() => {
    if (!isReading) return;
    const listeners = new AbortController();
    const detach = () => setDetached((pill) => pill ?? { bottom: coveredPx(dock.current) + gapPx });
    for (const type of ['wheel', 'touchmove']) {
      dock.current?.addEventListener(type, detach, { passive: true, signal: listeners.signal });
    }
    return () => listeners.abort();
  }, [dock, isReading]);

  useEffect(() => {
    if (!sentence || detached) return;
    const frame = requestAnimationFrame(() => dock.current && showReading(dock.current));
    return () => cancelAnimationFrame(frame);
  }, [dock, sentence, detached]);

  if (!detached) return null;
  return (
    <Key className="pill card-follow" data-testid="card-follow" style={detached} onClick={() => setDetached(undefined)}>
      {t('composer.followAlong')}
    </Key>
  );
}
