/*
 * Gives the player's keys their icons, each a lucide shape drawn through the shared `Glyph`, which
 * sets size, stroke and fill. The icons are hidden from screen readers, so the key around them
 * must carry the label.
 */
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
  Mic,
  MonitorPlay,
  Rewind,
  RotateCcw,
  SkipBack,
  SkipForward,
  Square,
  TextQuote,
  Volume2,
  VolumeX,
} from 'lucide-react';
import { Glyph } from './playIcons';

// The conversation and home show these two, and load no others.
export { PauseIcon, PlayIcon } from './playIcons';

export const ReplayIcon = () => <Glyph of={RotateCcw} />;
export const StartIcon = () => <Glyph of={SkipBack} filled />;
export const EndIcon = () => <Glyph of={ChevronLast} />;
/**
 * Filled as well as thin: two triangles touch here, and a full outline would run them together.
 */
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

/**
 * Points up unless `down` is set; `MoreKey` passes its `expanded` state, so an open panel shows
 * the downward one.
 */
export const ChevronIcon = ({ down }: { down?: boolean }) => <Glyph of={down ? ChevronDown : ChevronUp} />;

/**
 * Without `next` it points to the chapter before.
 */
export const ChapterStepIcon = ({ next }: { next?: boolean }) => <Glyph of={next ? ChevronLast : ChevronFirst} />;
