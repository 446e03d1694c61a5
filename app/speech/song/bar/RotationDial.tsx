/*
 * Draws a vertical slider that turns a pointer pull or an arrow key into single votes up or down.
 * A pull lives in a ref while `pulled` shows its aim; letting go hands the target to `stepTo`,
 * which sends the distance through `onStep` one step at a time. The dial keeps no result of its
 * own: once the steps end it drops `pulled` and shows `level` again, so a new level has to come
 * from the parent.
 */
import { type KeyboardEvent, type PointerEvent, useRef, useState } from 'react';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { classNames } from '~/lib/dom/classNames';
import { signedText } from '~/lib/text';
import { leavesSlider } from '~/shell/dpad/dpadMode';
import { useWaits } from '~/shell/ui/Button';
import './RotationDial.css';

export const rotationMax = 3;
const rotationStepPx = 56;

const keySteps: Record<string, number> = { ArrowUp: 1, ArrowRight: 1, ArrowDown: -1, ArrowLeft: -1 };

const clamped = (level: number) => Math.max(-rotationMax, Math.min(rotationMax, level));

/** "Normal", "Up 2" or "Down 1". */
export function rotationLevelText(t: Translate, level: number): string {
  if (level === 0) return t('media.rotationNormal');
  return t(level > 0 ? 'media.rotationUp' : 'media.rotationDown', { n: Math.abs(level) });
}

type Step = (step: 1 | -1) => unknown;

/** Takes the steps one after another; one that rejects or resolves to false skips the rest. */
async function takeSteps(count: number, onStep: Step): Promise<void> {
  for (let left = Math.abs(count); left > 0; left--) {
    if ((await onStep(count > 0 ? 1 : -1)) === false) return;
  }
}

interface RotationDialProps {
  /** From -3 to 3; without it the dial is disabled. */
  level: number | undefined;
  waits?: boolean;
  /** Called once for every step. It may return a promise, and shows its own failure. */
  onStep: Step;
  testId?: string;
}

/** Votes how often a song comes back: pull it up for more often, down for less. */
export function RotationDial({ level, waits, onStep, testId = 'rotation-dial' }: RotationDialProps) {
  const t = useTranslate();
  // Undefined means that the dial follows `level`. 0 is a real aim, so test for undefined and not
  // for a falsy value.
  const [pulled, setPulled] = useState<number>();
  const [stepping, setStepping] = useState(false);
  const pull = useRef<{ y: number; from: number; target: number }>(undefined);
  const current = level ?? 0;
  const shown = pulled ?? current;
  // `useWaits` stands first so that the hook runs in every render; behind the `level` test it
  // would sometimes be skipped.
  const resting = useWaits(waits || stepping) || level === undefined;

  const stepTo = async (target: number) => {
    if (target === current) return setPulled(undefined);
    setPulled(target);
    setStepping(true);
    // The distance is signed: from 1 to -1 it is -2, so `onStep` gets -1 twice. A rejection is
    // swallowed, so the lines below still free the dial.
    await takeSteps(target - current, onStep).catch(() => undefined);
    setStepping(false);
    setPulled(undefined);
  };

  const press = (event: PointerEvent<HTMLElement>) => {
    event.stopPropagation();
    if (resting || event.button !== 0) return;
    event.currentTarget.setPointerCapture(event.pointerId);
    pull.current = { y: event.clientY, from: current, target: current };
    setPulled(current);
  };
  const move = (event: PointerEvent) => {
    if (!pull.current) return;
    // Cutting towards zero ignores less than 56 px either way. From level 1, 120 px upwards is
    // 2.14 steps, cut to 2, so the target is 3; 180 px would reach 4 and is clamped to 3.
    pull.current.target = clamped(pull.current.from + Math.trunc((pull.current.y - event.clientY) / rotationStepPx));
    setPulled(pull.current.target);
  };
  const endPull = () => {
    const ended = pull.current;
    // Cleared before the vote, because a release is followed by the loss of the pointer capture,
    // which calls this again. The second call finds no pull and sends no second vote.
    pull.current = undefined;
    if (ended) void stepTo(ended.target);
  };
  const release = (event: PointerEvent) => {
    move(event);
    endPull();
  };
  const stepByKey = (event: KeyboardEvent) => {
    const step = own(keySteps, event.key);
    if (!step || resting || leavesSlider(event)) return;
    event.preventDefault();
    void stepTo(clamped(current + step));
  };

  return (
    <div
      className={classNames('rotation-dial', shown !== 0 && 'on', pulled !== undefined && 'held')}
      role="slider"
      tabIndex={level === undefined ? -1 : 0}
      aria-label={t('media.rotation')}
      aria-orientation="vertical"
      aria-valuemin={-rotationMax}
      aria-valuemax={rotationMax}
      aria-valuenow={shown}
      aria-valuetext={rotationLevelText(t, shown)}
      aria-disabled={resting}
      title={t('media.rotationPull')}
      data-testid={testId}
      data-no-sheet-drag
      data-no-seek
      onPointerDown={press}
      onPointerMove={move}
      onPointerUp={release}
      onPointerCancel={endPull}
      onLostPointerCapture={endPull}
      onKeyDown={stepByKey}
    >
      <i aria-hidden>▴</i>
      {signedText(shown)}
      <i aria-hidden>▾</i>
    </div>
  );
}
