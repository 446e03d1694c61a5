import { useThreadRuntime } from '~/conversation/kit/runtime';
import type { EarlierMessages } from '~/conversation/thread/EarlierRow';
import { JumpPills } from '~/conversation/viewport/JumpPills';
import { ScrollMeter } from '~/conversation/viewport/ScrollMeter';
import type { ConversationScroll } from '~/conversation/viewport/useConversationScroll';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

/** What floats above the footer and moves the reader through the conversation. */
export function FloatingPills({ scroll, earlier }: { scroll: ConversationScroll; earlier?: EarlierMessages }) {
  const t = useTranslate();
  const { viewport } = useThreadRuntime();
  return (
    <>
      <ScrollMeter viewport={viewport} edges={scroll.edges} more={earlier !== undefined} />
      <div className="float-pills">
        {scroll.news > 0 && (
          <Key className="pill new-below" data-testid="new-below" onClick={scroll.toFoot}>
            {t('composer.newMessages', { count: scroll.news })} ↓
          </Key>
        )}
        <JumpPills
          viewport={viewport}
          edges={scroll.edges}
          onLoadEarlier={earlier && (() => scroll.loadAbove(earlier.load))}
          toTop={scroll.toTop}
          toRow={scroll.toRow}
          toFoot={scroll.toFoot}
          hasNews={scroll.news > 0}
        />
      </div>
    </>
  );
}
