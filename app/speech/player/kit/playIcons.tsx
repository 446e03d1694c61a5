/*
 * Draws a lucide shape at the size and colour of the surrounding text, and defines the play and
 * pause icons with it.
 */
import { type LucideIcon, Pause, Play } from 'lucide-react';

interface GlyphProps {
  of: LucideIcon;
  filled?: boolean;
  /** For shapes that a full outline would merge. */
  thin?: boolean;
}

/**
 * `of` is renamed because JSX takes only capitalised names as components.
 */
export const Glyph = ({ of: Icon, filled, thin }: GlyphProps) => (
  <Icon
    className="player-icon"
    size="1em"
    strokeWidth={thin ? 1 : 2}
    fill={filled ? 'currentColor' : 'none'}
    aria-hidden
  />
);

export const PlayIcon = () => <Glyph of={Play} filled />;
export const PauseIcon = () => <Glyph of={Pause} filled />;
