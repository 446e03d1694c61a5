import { ArrowDown, ArrowUp, ArrowUpDown, Ban } from 'lucide-react';
import type { Ref } from 'react';
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { threadActions } from './threadActions';
import './menu.css';

/** The text for each direction in which an action syncs with a bridged chat's network. */
export const shareHowLabels = {
  both: 'thread.shareBoth',
  to_network: 'thread.shareTo',
  from_network: 'thread.shareFrom',
  none: 'thread.shareNone',
} as const satisfies Record<string, TextKey>;

/** How an action on a chat syncs to its network; undefined if not applicable. */
export function shareMarkFor(action: string, network?: NetworkCaps | null) {
  const capability = own(threadActions, action)?.network;
  const how = capability && network?.caps[capability];
  return how && { how, label: shareHowLabels[how] };
}

type ShareHow = keyof typeof shareHowLabels;

const glyphs = { both: ArrowUpDown, to_network: ArrowUp, from_network: ArrowDown, none: Ban };

/** The arrow of a direction. */
export function ShareGlyph({ how }: { how: ShareHow }) {
  const Glyph = glyphs[how];
  return <Glyph size="1.25em" strokeWidth={how === 'none' ? 2 : 2.6} aria-hidden />;
}

interface ShareMarkProps {
  how: ShareHow;
  /** The network's name. */
  network: string;
  /** Leaves the words to screen readers. */
  markOnly?: boolean;
  ref?: Ref<HTMLSpanElement>;
}

/** Says in which direction an action syncs with a chat's network. */
export function ShareMark({ how, network, markOnly, ref }: ShareMarkProps) {
  const t = useTranslate();
  const words = t(shareHowLabels[how], { network });
  return (
    <span ref={ref} className="share-mark" data-testid="share-mark" data-share={how} title={words}>
      <ShareGlyph how={how} />
      <small className={markOnly || how === 'both' ? 'visually-hidden' : undefined}>{words}</small>
    </span>
  );
}
