import { AudioLines } from 'lucide-react';
import { type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import { Link } from 'react-router';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import { usePageNow } from '~/core/net/pageServer';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { type ReadableStore, useStore } from '~/lib/store';
import { capturePointer, isMainPress } from '~/shell/gestures/press';
import { Tip } from '~/shell/tips/Tip';
import type { Anchors } from '~/shell/tips/tail';
import { useTip } from '~/shell/tips/useTip';
import { Key } from '~/shell/ui/Key';
import './reading.css';

const dragPx = 8;
const edgePx = 4;

interface Point {
  x: number;
  y: number;
}

interface Press {
  pointerId: number;
  from: Point;
  offset: Point;
  box: DOMRect;
}

const clamp = (value: number, least: number, most: number) => Math.max(least, Math.min(most, value));

/** Props that let the user drag a floating key out of the way. The click that ends a drag does nothing. */
function useDragOffset() {
  const [offset, setOffset] = useState<Point>({ x: 0, y: 0 });
  const press = useRef<Press>(undefined);
  const dragged = useRef(false);
  const release = () => {
    press.current = undefined;
  };
  return {
    style: { touchAction: 'none', translate: offset.x || offset.y ? `${offset.x}px ${offset.y}px` : undefined },
    onPointerDown(event: PointerEvent<HTMLElement>) {
      dragged.current = false;
      if (!isMainPress(event)) return;
      const { pointerId, clientX: x, clientY: y, currentTarget } = event;
      press.current = { pointerId, from: { x, y }, offset, box: currentTarget.getBoundingClientRect() };
      // At once, since a quick mouse leaves the key with its first move.
      capturePointer(currentTarget, pointerId);
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const held = press.current;
      if (held?.pointerId !== event.pointerId) return;
      const dx = event.clientX - held.from.x;
      const dy = event.clientY - held.from.y;
      if (!dragged.current && Math.hypot(dx, dy) < dragPx) return;
      dragged.current = true;
      setOffset({
        x: held.offset.x + clamp(dx, edgePx - held.box.left, innerWidth - edgePx - held.box.right),
        y: held.offset.y + clamp(dy, edgePx - held.box.top, innerHeight - edgePx - held.box.bottom),
      });
    },
    onPointerUp: release,
    onPointerCancel: release,
    onClickCapture(event: MouseEvent) {
      // A click with `detail` 0 comes from the keyboard.
      if (dragged.current && event.detail > 0) event.stopPropagation();
      dragged.current = false;
    },
  };
}

interface LinkTipProps {
  name: string;
  aim?: (tip: HTMLElement) => Anchors;
  tip: ReturnType<typeof useTip>;
  text: TextKey;
  link: TextKey;
  to: string;
}

/** A tip with a link to a setting. Who follows the link needs the tip no more. */
function LinkTip({ name, aim, tip: [shown, hide, never], text, link, to }: LinkTipProps) {
  const t = useTranslate();
  if (!shown) return null;
  const setting = (
    <Link to={to} onClick={never}>
      {t(link)}
    </Link>
  );
  return (
    <Tip name={name} aim={aim} onClose={hide} onNever={never}>
      {t.rich(text, { link: setting })}
    </Tip>
  );
}

const recentS = 900;

/** The id of the newest reply if the user has just heard it with backing music, which earns a tip. */
function bedTipReply(items: TimelineItem[], nowS: number): string | undefined {
  const item = items.at(-1);
  if (item?.kind !== 'message' || item.message.role !== 'assistant' || item.live) return undefined;
  const { song, live, unheard, at = 0 } = item.message.spoken ?? {};
  return song && !live && !unheard && nowS - at < recentS ? item.message.id : undefined;
}

/** Explains the music that has just played under a reply. */
function BedTip({ timeline }: { timeline: ReadableStore<TimelineItem[]> }) {
  const now = usePageNow(60);
  const reply = useStore(timeline, (items) => bedTipReply(items, now));
  const tip = useTip('mivora.bedIntroTip', 2, reply !== undefined, reply);
  return (
    <LinkTip
      name="bed-tip"
      tip={tip}
      text="settings.bedIntroTip"
      link="settings.bedIntroTipLink"
      to="/settings/music"
    />
  );
}

const followPill = (tip: HTMLElement) => tip.parentElement?.querySelector('.follow-pill');

/** Brings the user back to the sentence being read. It can be dragged out of the way. */
export function FollowPill({ onPress }: { onPress: () => void }) {
  const t = useTranslate();
  const tip = useTip('mivora.chat.followTip', 3, true);
  const drag = useDragOffset();
  return (
    <>
      <LinkTip
        name="follow-tip"
        aim={followPill}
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
