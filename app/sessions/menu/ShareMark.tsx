import { ArrowDown, ArrowUp, ArrowUpDown, Ban } from 'lucide-react';
import type { Ref } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { shareHowLabels } from './shares';
import './menu.css';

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
