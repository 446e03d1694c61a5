import { type RefObject, useEffect, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { scrollMotion } from '~/lib/dom/layout';
import { Key } from '~/shell/ui/Key';
import { useSpokenSentence } from './useReadingMatch';

const sparePx = 4;
const gapPx = 8;

function showReading(dock: HTMLElement): void {
  const read = dock.querySelector('.reading')?.getBoundingClientRect();
  const box = dock.getBoundingClientRect();
  if (!read || (read.top >= box.top + sparePx && read.bottom <= box.bottom - sparePx)) return;
  const above = Math.max(gapPx, Math.min(box.height - read.height - gapPx, box.height / 4));
  dock.scrollTo({ top: Math.max(0, dock.scrollTop + read.top - box.top - above), behavior: scrollMotion() });
}

/** Keeps the part of a docked question that is being read aloud in view, until the user scrolls the dock. */
export function CardFollow({ dock }: { dock: RefObject<HTMLElement | null> }) {
  const t = useTranslate();
  const sentence = useSpokenSentence();
  const isReading = sentence !== '';
  const [detached, setDetached] = useState(false);
  if (detached && !isReading) setDetached(false);

  useEffect(() => {
    if (!isReading) return;
    const listeners = new AbortController();
    for (const type of ['wheel', 'touchmove']) {
      dock.current?.addEventListener(type, () => setDetached(true), { passive: true, signal: listeners.signal });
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
    <Key className="pill card-follow" data-testid="card-follow" onClick={() => setDetached(false)}>
      {t('composer.followAlong')}
    </Key>
  );
}
