import {
  ChevronDown,
  ChevronFirst,
  ChevronLast,
  ChevronsLeft,
  ChevronsRight,
  ChevronUp,
  FastForward,
  ListStart,
  ListVideo,
  type LucideIcon,
  Mic,
  MonitorPlay,
  Pause,
  Play,
  Rewind,
  RotateCcw,
  SkipBack,
  SkipForward,
  Square,
  TextQuote,
  Volume2,
  VolumeX,
} from 'lucide-react';

interface GlyphProps {
  of: LucideIcon;
  filled?: boolean;
  /** For shapes that a full outline would merge. */
  thin?: boolean;
}

const Glyph = ({ of: Icon, filled, thin }: GlyphProps) => (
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
export const ReplayIcon = () => <Glyph of={RotateCcw} />;
export const StartIcon = () => <Glyph of={SkipBack} filled />;
export const EndIcon = () => <Glyph of={ChevronLast} />;
export const RewindIcon = () => <Glyph of={Rewind} filled thin />;
export const FastForwardIcon = () => <Glyph of={FastForward} filled thin />;
export const ParagraphBackIcon = () => <Glyph of={ChevronsLeft} />;
export const ParagraphNextIcon = () => <Glyph of={ChevronsRight} />;
export const SkipPreviousIcon = () => <Glyph of={SkipBack} filled />;
export const SkipNextIcon = () => <Glyph of={SkipForward} filled />;
export const LastSentenceIcon = () => <Glyph of={ListStart} />;
export const ReadingIcon = () => <Glyph of={TextQuote} />;
export const TalkIcon = () => <Glyph of={Mic} />;
export const NowPlayingIcon = () => <Glyph of={MonitorPlay} />;
export const StopIcon = () => <Glyph of={Square} filled />;
export const PlaylistIcon = () => <Glyph of={ListVideo} />;

export const SpeakerIcon = ({ muted }: { muted?: boolean }) => <Glyph of={muted ? VolumeX : Volume2} />;

export const ChevronIcon = ({ down }: { down?: boolean }) => <Glyph of={down ? ChevronDown : ChevronUp} />;

export const ChapterStepIcon = ({ next }: { next?: boolean }) => <Glyph of={next ? ChevronLast : ChevronFirst} />;
