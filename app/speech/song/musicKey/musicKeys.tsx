/*
 * Draws the keys of a music player: one that steps to a neighbouring track, and a main key that
 * plays, pauses and takes drags. Neither changes the music itself; both report an action to their
 * owner. A sideways drag reaches the main key as a direction, becomes 'prev' or 'next', and leaves
 * through the same callback as a press.
 */
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { PauseIcon, PlayIcon, SkipNextIcon, SkipPreviousIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { MusicDragReadout } from './MusicDragReadout';
import { useMusicKeyGestures } from './useMusicKeyGestures';

type TrackStep = 'prev' | 'next';

/**
 * The `forbidden` text replaces only the title of a key that is not allowed; its label stays. `as
 * const` keeps the texts as literal types.
 */
const stepKeys = {
  prev: { label: 'media.prev', forbidden: 'media.noPrev', Icon: SkipPreviousIcon },
  next: { label: 'media.next', forbidden: 'media.noNext', Icon: SkipNextIcon },
} as const;

interface MusicStepKeyProps {
  to: TrackStep;
  allowed: boolean;
  /**
   * Goes to the key as `waits`; only `allowed` decides whether it is disabled.
   */
  busy: boolean;
  onAction(action: TrackStep): unknown;
}

/** Goes to the previous or the next track. */
export function MusicStepKey({ to, allowed, busy, onAction }: MusicStepKeyProps) {
  const t = useTranslate();
  const { label, forbidden, Icon } = stepKeys[to];
  return (
    <PlayerKey
      label={t(label)}
      title={t(allowed ? label : forbidden)}
      disabled={!allowed}
      waits={busy}
      onClick={() => onAction(to)}
    >
      <Icon />
    </PlayerKey>
  );
}

interface MusicMainKeyProps {
  paused: boolean;
  busy: boolean;
  canStep(to: TrackStep): boolean;
  /** The next step of a drag waits for what this returns. */
  onAction(action: TrackStep | 'pause' | 'resume'): unknown;
  onHold(): void;
}

/**
 * A drag of three tracks back arrives as -1 three times, so it gives 'prev' three times.
 */
const stepOf = (direction: number): TrackStep => (direction > 0 ? 'next' : 'prev');

/** Plays or pauses the music, and takes the drags of `useMusicKeyGestures`. */
export function MusicMainKey({ paused, busy, canStep, onAction, onHold }: MusicMainKeyProps) {
  const t = useTranslate();
  const gestures = useMusicKeyGestures(!busy, {
    // Must return what `onAction` returns, because the drag awaits it before its next step. A step
    // that is not allowed gives false and sends nothing.
    step: (direction) => canStep(stepOf(direction)) && onAction(stepOf(direction)),
    can: (direction) => canStep(stepOf(direction)),
    open: onHold,
  });
  return (
    <PlayerKey
      {...gestures.props}
      className={classNames('main', gestures.held && 'held')}
      label={t(paused ? 'media.play' : 'media.pause')}
      aria-pressed={!paused}
      waits={busy}
      data-testid="music-main-key"
      onClick={() => onAction(paused ? 'resume' : 'pause')}
    >
      <MusicDragReadout shown={gestures.shown} level={gestures.level} idle={paused ? <PlayIcon /> : <PauseIcon />} />
    </PlayerKey>
  );
}
