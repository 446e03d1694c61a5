import { AudioLines } from 'lucide-react';
import { Link } from 'react-router';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { useDragOffset } from '~/conversation/viewport/follow/useDragOffset';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useNow } from '~/lib/clock';
import { type ReadableStore, useStore } from '~/lib/store';
import { useTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';
import { PlayerTip } from '~/speech/player/kit/PlayerTip';
import './reading.css';

interface LinkTipProps {
  testId: string;
  tip: ReturnType<typeof useTip>;
  text: TextKey;
  link: TextKey;
  to: string;
}

/** A tip with a link to a setting. Who follows the link needs the tip no more. */
function LinkTip({ testId, tip: [shown, hide, never], text, link, to }: LinkTipProps) {
  const t = useTranslate();
  if (!shown) return null;
  const setting = (
    <Link to={to} onClick={never}>
      {t(link)}
    </Link>
  );
  return (
    <PlayerTip className={testId} testId={testId} onClose={hide} onNever={never}>
      <p>{t.rich(text, { link: setting })}</p>
    </PlayerTip>
  );
}

const recentS = 900;

/** The id of the newest reply if the user has just heard it with backing music, which earns a tip. */
function bedTipReply(items: TimelineItem[], nowS: number): string | undefined {
  const item = items.findLast(({ kind }) => kind !== 'approval');
  if (item?.kind !== 'message' || item.message.role !== 'assistant' || item.live) return undefined;
  const { song, live, unheard, at = 0 } = item.message.spoken ?? {};
  return song && !live && !unheard && nowS - at < recentS ? item.message.id : undefined;
}

/** Explains the music that has just played under a reply. */
function BedTip({ timeline }: { timeline: ReadableStore<TimelineItem[]> }) {
  const now = useNow(60);
  const reply = useStore(timeline, (items) => bedTipReply(items, now));
  const tip = useTip('mivora.bedIntroTip', 2, reply !== undefined, reply);
  return (
    <LinkTip
      testId="bed-tip"
      tip={tip}
      text="settings.bedIntroTip"
      link="settings.bedIntroTipLink"
      to="/settings/music"
    />
  );
}

/** Brings the user back to the sentence being read. It can be dragged out of the way. */
export function FollowPill({ onPress }: { onPress: () => void }) {
  const t = useTranslate();
  const tip = useTip('mivora.chat.followTip', 3, true);
  const drag = useDragOffset();
  return (
    <>
      <LinkTip
        testId="follow-tip"
        tip={tip}
        text="composer.followTip"
        link="composer.followTipLink"
        to="/settings#follow-along"
      />
      <Key {...drag} className="pill follow-pill" data-testid="follow-pill" data-no-seek="" onClick={onPress}>
        <AudioLines size="1.1em" aria-hidden />
        {t('composer.followAlong')}
      </Key>
    </>
  );
}

interface ReadingPillsProps {
  timeline: ReadableStore<TimelineItem[]>;
  /** Set while the view has left the sentence being read. */
  onFollow?: () => void;
}

/** What floats over the conversation while, and after, a reply is read aloud. */
export const ReadingPills = ({ timeline, onFollow }: ReadingPillsProps) => (
  <>
    <BedTip timeline={timeline} />
    {onFollow && <FollowPill onPress={onFollow} />}
  </>
);
