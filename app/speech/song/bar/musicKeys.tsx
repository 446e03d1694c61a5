import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { classNames } from '~/lib/dom/classNames';
import { signedText } from '~/lib/text';
import { gestureBadge, type ShownGesture, usePlayerKeyGestures } from '~/speech/player/gestures/usePlayerKeyGestures';
import { PauseIcon, PlayIcon, SkipNextIcon, SkipPreviousIcon } from '~/speech/player/kit/icons';
import { PlayerKey } from '~/speech/player/kit/PlayerKey';
import { useBalance } from '~/speech/song/levels/levelSettings';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import './musicKeys.css';

interface MusicDragReadoutProps {
  shown: ShownGesture | null;
  level: number | undefined;
  /** What the key shows while it is not dragged. */
  idle: ReactNode;
}

/** The content of the music key: the tracks that a drag skips, the balance that it aims at, or its icon. */
function MusicDragReadout({ shown, level, idle }: MusicDragReadoutProps) {
  if (shown?.kind === 'side') return <span data-testid="music-drag-n">{gestureBadge(shown)}</span>;
  if (shown?.kind !== 'vert' || level === undefined) return idle;
  return (
    <span className="music-drag-level" data-testid="music-drag-n">
      ♪{signedText(level)}
    </span>
  );
}

const balanceStepPoints = 10;
const balanceLimit = 100;

type Direction = 1 | -1;

interface MusicKeyHandlers {
  /** Goes to the next (1) or the previous (-1) track. The next step waits for it. */
  step(direction: Direction): unknown;
  can(direction: Direction): boolean;
  /** The key was held. */
  open(): void;
}

/** The balance that a drag of some steps upwards aims at: up makes the music louder. */
const aimOf = (balance: number, steps: number) =>
  Math.max(-balanceLimit, Math.min(balanceLimit, balance - balanceStepPoints * steps));

async function stepTracks(count: number, step: MusicKeyHandlers['step']): Promise<void> {
  for (let left = Math.abs(count); left > 0; left--) await step(count > 0 ? 1 : -1);
}

/**
 * The gestures of a music player's main key: sideways through the tracks, up and down for the balance, and a hold.
 * `level` is the readout during a vertical drag.
 */
function useMusicKeyGestures(enabled: boolean, { step, can, open }: MusicKeyHandlers) {
  const { value: balance, save } = useBalance(useSpeech(replyServer));
  const gestures = usePlayerKeyGestures(enabled, {
    steps: (count) => stepTracks(count, step),
    canStep: can,
    hold: open,
    vertical:
      balance === undefined
        ? undefined
        : {
            can: (direction) => aimOf(balance, direction) !== balance,
            steps: (count) => save(aimOf(balance, count)),
          },
  });
  const { shown } = gestures;
  const level = shown?.kind === 'vert' && balance !== undefined ? 0 - aimOf(balance, shown.n) : undefined;
  return { ...gestures, level };
}

type TrackStep = 'prev' | 'next';

const stepKeys = {
  prev: { label: 'media.prev', forbidden: 'media.noPrev', Icon: SkipPreviousIcon },
  next: { label: 'media.next', forbidden: 'media.noNext', Icon: SkipNextIcon },
} as const;

/** How long the key rests once a step was answered: an impatient second press would skip two tracks. */
const restMs = 1_000;

interface MusicStepKeyProps {
  to: TrackStep;
  allowed: boolean;
  busy: boolean;
  /** Resolves with the answer. The player may go on naming the old track for some time. */
  onAction(action: TrackStep): Promise<unknown>;
}

/** Goes to the previous or the next track. */
export function MusicStepKey({ to, allowed, busy, onAction }: MusicStepKeyProps) {
  const t = useTranslate();
  const { label, forbidden, Icon } = stepKeys[to];
  const [rests, setRests] = useTimedState<true>(restMs);
  return (
    <PlayerKey
      label={t(label)}
      title={t(allowed ? label : forbidden)}
      disabled={!allowed}
      waits={busy || rests}
      onClick={() => onAction(to).then(() => setRests(true))}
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

const stepOf = (direction: number): TrackStep => (direction > 0 ? 'next' : 'prev');

/** Plays or pauses the music, and takes the drags of `useMusicKeyGestures`. */
export function MusicMainKey({ paused, busy, canStep, onAction, onHold }: MusicMainKeyProps) {
  const t = useTranslate();
  const gestures = useMusicKeyGestures(!busy, {
    step: (direction) => canStep(stepOf(direction)) && onAction(stepOf(direction)),
    can: (direction) => canStep(stepOf(direction)),
    open: onHold,
  });
  return (
    <PlayerKey
      {...gestures.props}
      className={classNames('main', gestures.held && 'held')}
      atOnce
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
