import { type RefObject, useEffect, useEffectEvent, useState } from 'react';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { visibleBand } from '~/conversation/viewport/distance';
import { findRow } from '~/conversation/viewport/jumpToMessage';
import { markIdsSeen } from '~/core/api/speech/heard';
import { useMarkHeardSeenEnabled } from '~/core/net/features/featureHooks';
import { threadServer } from '~/core/net/routing/threadServers';
import { type ReadableStore, useStore } from '~/lib/store';
import { ReadOnScreenMarker, type Screen, unheardId } from './ReadOnScreenMarker';

const tickMs = 250;

/** `rows` remembers the elements, since searching a long conversation for one takes milliseconds. */
function readScreen(view: HTMLElement | null, rows: Map<string, HTMLElement | null>): Screen | null {
  if (!view || document.hidden || !document.hasFocus()) return null;
  const row = (id: string) => {
    if (!rows.get(id)?.isConnected) rows.set(id, findRow(view, id));
    return rows.get(id)?.getBoundingClientRect();
  };
  return { scrollTop: view.scrollTop, height: view.clientHeight, band: visibleBand(view), row };
}

interface ReadOnScreenProps {
  viewport: RefObject<HTMLElement | null>;
  timeline: ReadableStore<TimelineItem[]>;
}

/**
 * Marks unheard replies as heard once the user has read them on screen, where the server allows that. A component
 * without output rather than a hook of the view, which renders for every streamed word.
 */
export function ReadOnScreen({ viewport, timeline }: ReadOnScreenProps) {
  const [marker] = useState(() => new ReadOnScreenMarker());
  const session = useStore(timeline, (items) => items[0]?.session ?? '');
  const allowed = useMarkHeardSeenEnabled() && session !== '';
  const enabled = useStore(timeline, (items) => allowed && items.some((item) => unheardId(item) !== undefined));

  const tick = useEffectEvent((seconds: number, rows: Map<string, HTMLElement | null>) =>
    marker.tick(seconds, readScreen(viewport.current, rows), timeline.get(), (ids) =>
      markIdsSeen(ids, threadServer(session)),
    ),
  );
  useEffect(() => {
    if (!enabled) return;
    const rows = new Map<string, HTMLElement | null>();
    let lastAt = performance.now();
    const timer = setInterval(() => {
      const now = performance.now();
      tick((now - lastAt) / 1_000, rows);
      lastAt = now;
    }, tickMs);
    return () => clearInterval(timer);
  }, [enabled]);
  return null;
}
