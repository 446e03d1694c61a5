/*
 * Draws a thread's open badge, or nothing without a mark. The number of streams picks the text: 2
 * or more show the count and add the live style, 1 gives the plain text, and 0 the locked one.
 * Device names, if there are some, go into the tooltip.
 */
import { formatItems, useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import type { OpenMarkInfo } from './openMarks';

/** The badge of a thread that is open on some screen. */
export function OpenMark({ mark, className }: { mark: OpenMarkInfo | null | undefined; className?: string }) {
  const t = useTranslate();
  if (!mark) return null;
  const { streams, devices } = mark;
  const isMany = streams > 1;
  return (
    <span
      className={classNames('badge open-mark', isMany && 'many live', className)}
      data-testid="open-mark"
      title={devices.length ? t('threads.openOn', { devices: formatItems(devices) }) : undefined}
    >
      {isMany ? t('threads.openMarkMany', { n: streams }) : t(streams ? 'threads.openMark' : 'threads.openMarkLocked')}
    </span>
  );
}
