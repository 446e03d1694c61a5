/*
 * Renders the scroll meter and the floating keys that take the reader to another place in the
 * conversation. Nearly all state comes from `scroll`: its optional callbacks decide both whether a
 * key appears and what it does, and its edges and news count decide the rest. The jump and reading
 * pills are loaded lazily, once there is a use for them.
 */
import { X } from 'lucide-react';
import { useThreadRuntime } from '~/conversation/context/threadRuntime';
import type { EarlierMessages } from '~/conversation/rows/EarlierRow';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { ScrollMeter } from '~/conversation/viewport/ScrollMeter';
import type { ConversationScroll } from '~/conversation/viewport/useConversationScroll';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { type ReadableStore, useStore } from '~/lib/store';
import { usePartLater } from '~/shell/start/firstContent';
import { Key } from '~/shell/ui/Key';

const LazyJumpPills = lazyPart(async () => (await import('~/conversation/viewport/JumpPills')).JumpPills);
const LazyReadingPills = lazyPart(async () => (await import('~/conversation/voice/reading/ReadingPills')).ReadingPills);

interface FloatingPillsProps {
  scroll: ConversationScroll;
  earlier?: EarlierMessages;
  timeline: ReadableStore<TimelineItem[]>;
  /** Called when the user asks to follow the reading again. */
  onResync?: () => void;
}

/** The keys above the footer that move through the conversation. */
export function FloatingPills({ scroll, earlier, timeline, onResync }: FloatingPillsProps) {
  const t = useTranslate();
  const { viewport } = useThreadRuntime();
  // Jumping is of use as soon as either edge is set: with `top` false and `bottom` true the result
  // is true, and with both false the part isn't asked for.
  const canJump = usePartLater(
    LazyJumpPills,
    useStore(scroll.edges.edges, ({ top, bottom }) => top || bottom),
  );
  // The part gets `follow` only while the view is detached. `detached` is checked again when
  // rendering, so the pills can stay mounted with nothing to resume.
  const canFollow = usePartLater(LazyReadingPills, scroll.detached);
  // The owner is told first, if it gave a callback, and then the scrolling resumes.
  const follow = () => {
    onResync?.();
    scroll.resume();
  };
  // Without `earlier`, the meter is told that there is no more and the jump pills get no loader.
  // With it, `earlier.load` is handed to `holdWhile` uncalled, so that `scroll` runs the loading
  // itself. A news count of 0 shows no pill, while 3 shows one with that number and also sets
  // `hasNews` on the jump pills.
  return (
    <>
      <ScrollMeter viewport={viewport} edges={scroll.edges} more={earlier !== undefined} />
      <div className="float-pills">
        {canFollow && <LazyReadingPills timeline={timeline} onFollow={scroll.detached ? follow : undefined} />}
        {scroll.stopLooking && (
          <span className="looking-for-message" role="status">
            {t('thread.lookingForMessage')}
            <Key
              look="icon"
              aria-label={t('thread.stopLooking')}
              title={t('thread.stopLooking')}
              onClick={scroll.stopLooking}
            >
              <X size="1em" aria-hidden />
            </Key>
          </span>
        )}
        {scroll.goToMissed && (
          <Key className="pill new-below" data-testid="go-to-message" onClick={scroll.goToMissed}>
            {t('thread.goToMessage')}
          </Key>
        )}
        {scroll.news > 0 && (
          <Key className="pill new-below" data-testid="new-below" onClick={scroll.toNews}>
            {t('composer.newMessages', { count: scroll.news })} ↓
          </Key>
        )}
        {canJump && (
          <LazyJumpPills
            viewport={viewport}
            edges={scroll.edges}
            onLoadEarlier={earlier && (() => scroll.holdWhile(earlier.load))}
            toTop={scroll.toTop}
            toRow={scroll.toRow}
            toFoot={scroll.toFoot}
            hasNews={scroll.news > 0}
          />
        )}
      </div>
    </>
  );
}
