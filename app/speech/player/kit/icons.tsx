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

/** An icon is hidden from screen readers unless it has a label. */
interface IconProps {
  label?: string;
}

interface GlyphProps extends IconProps {
  of: LucideIcon;
  filled?: boolean;
  /** For shapes that a full outline would merge. */
  thin?: boolean;
}

const Glyph = ({ of: Icon, filled, thin, label }: GlyphProps) => (
  <Icon
    className="player-icon"
    size="1em"
    strokeWidth={thin ? 1 : 2}
    fill={filled ? 'currentColor' : 'none'}
    {...(label ? { role: 'img', 'aria-label': label } : { 'aria-hidden': true })}
  />
);

export const PlayIcon = (props: IconProps) => <Glyph of={Play} filled {...props} />;
export const PauseIcon = (props: IconProps) => <Glyph of={Pause} filled {...props} />;
export const ReplayIcon = (props: IconProps) => <Glyph of={RotateCcw} {...props} />;
export const StartIcon = (props: IconProps) => <Glyph of={SkipBack} filled {...props} />;
export const EndIcon = (props: IconProps) => <Glyph of={ChevronLast} {...props} />;
export const RewindIcon = (props: IconProps) => <Glyph of={Rewind} filled thin {...props} />;
export const FastForwardIcon = (props: IconProps) => <Glyph of={FastForward} filled thin {...props} />;
export const ParagraphBackIcon = (props: IconProps) => <Glyph of={ChevronsLeft} {...props} />;
export const ParagraphNextIcon = (props: IconProps) => <Glyph of={ChevronsRight} {...props} />;
export const SkipPreviousIcon = (props: IconProps) => <Glyph of={SkipBack} filled {...props} />;
export const SkipNextIcon = (props: IconProps) => <Glyph of={SkipForward} filled {...props} />;
export const LastSentenceIcon = (props: IconProps) => <Glyph of={ListStart} {...props} />;
export const ReadingIcon = (props: IconProps) => <Glyph of={TextQuote} {...props} />;
export const TalkIcon = (props: IconProps) => <Glyph of={Mic} {...props} />;
export const NowPlayingIcon = (props: IconProps) => <Glyph of={MonitorPlay} {...props} />;
export const StopIcon = (props: IconProps) => <Glyph of={Square} filled {...props} />;
export const PlaylistIcon = (props: IconProps) => <Glyph of={ListVideo} {...props} />;

export const SpeakerIcon = ({ muted, label }: IconProps & { muted?: boolean }) => (
  <Glyph of={muted ? VolumeX : Volume2} label={label} />
);

export const ChevronIcon = ({ down, label }: IconProps & { down?: boolean }) => (
  <Glyph of={down ? ChevronDown : ChevronUp} label={label} />
);

export const ChapterStepIcon = ({ next, label }: IconProps & { next?: boolean }) => (
  <Glyph of={next ? ChevronLast : ChevronFirst} label={label} />
);
