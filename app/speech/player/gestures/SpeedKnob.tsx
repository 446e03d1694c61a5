/*
 * Shows the reading speed as a slider and turns drags and arrow keys into speed commands. A drag
 * is followed from the press on, with its speed at that moment as the base, and only previews
 * until it is released. Then pressesOf translates it into a list of presses, which `send` issues
 * one by one. Until they are done, the knob shows the speed predicted for the last of them.
 */
import { type KeyboardEvent, type PointerEvent, useEffect, useRef, useState } from 'react';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { classNames } from '~/lib/dom/classNames';
import { leavesSlider } from '~/shell/dpad/dpadMode';
import { preventWhileKeyboardUp } from '~/shell/gestures/keyboard';
import { isMainPress, type PointerAt } from '~/shell/gestures/press';
import { speedLabel } from '~/speech/player/kit/playerTexts';
import { replyServer, speech } from '~/speech/store/speech';
import { speedSettings } from '~/speech/store/speedSettings';
import { fastestSpeed, slowestSpeed } from '~/speech/store/speedStep';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { type DragMode, followDrag, isArmed, notchesIn, tickArmed, tickNotch } from './followDrag';
import { type SpeedPress, speedPresses, speedStepsFrom, speedStepsTo, speedStepsToStart } from './speedPresses';
import './speedKnob.css';

/** Where an upward drag goes. */
const quickSpeed = 2;
const arrowSteps: Record<string, number> = { ArrowRight: 1, ArrowUp: 1, ArrowLeft: -1, ArrowDown: -1 };

/** `n` counts the notches sideways; up and down it is 1 once armed. */
interface SpeedDrag {
  mode: DragMode;
  n: number;
  base: number;
}

/**
 * Undefined for a downward drag, whose target has yet to be loaded, and for a drag that has
 * reached no notch. The knob then falls back to the current speed.
 */
function previewOf({ mode, n, base }: SpeedDrag): number | undefined {
  if (mode === 'side') return speedStepsFrom(base, n).at(-1);
  return mode === 'up' && n ? quickSpeed : undefined;
}

async function pressesOf({ mode, n, base }: SpeedDrag): Promise<SpeedPress[]> {
  if (mode === 'side' || n === 0) return speedPresses(base, n);
  if (mode === 'up') return speedStepsTo(base, quickSpeed);
  // If the settings cannot be loaded, the start speed is taken to be 1.
  const settings = await speedSettings.load(replyServer(speech.state.get())).catch(() => null);
  return speedStepsToStart(base, settings?.start ?? 1);
}

function followSpeedDrag(
  start: PointerAt,
  base: number,
  show: (drag?: SpeedDrag) => void,
  release: (drag: SpeedDrag) => void,
): () => void {
  let drag: SpeedDrag | undefined;
  return followDrag(start, {
    move(mode, { dx, dy }) {
      // Counts only the steps that exist, so the drag stops at the ladder's end. At 100 px,
      // notchesIn gives 2; if just one faster speed is left, n is 1, and further pulling changes
      // nothing.
      const notches = Math.sign(dx) * speedStepsFrom(base, notchesIn(dx)).length;
      const n = mode === 'side' ? notches : Number(isArmed(mode, dy));
      if (n === drag?.n) return;
      // The first move out of the dead zone usually has n 0. It is recorded, so the knob looks
      // held, but gives no tick.
      if (mode === 'side' && (drag || n)) tickNotch();
      else if (drag || n) tickArmed(n === 1);
      drag = { mode, n, base };
      show(drag);
    },
    end(cancelled) {
      show(undefined);
      // `drag` is still undefined if the pointer never left the dead zone, so a plain tap sends
      // nothing.
      if (drag && !cancelled) release(drag);
    },
  });
}

/**
 * The reading speed in the speech bar. Drag it sideways by notches, up for 2×, down for the start speed. `onUsed` is
 * called whenever it sends something.
 */
export function BarSpeedKnob({ onUsed }: { onUsed: () => void }) {
  const t = useTranslate();
  const { ctl } = useSpeechActions();
  const speed = useSpeech(({ now }) => now?.speed || 1);
  const server = useSpeech(replyServer);
  // The step size is only needed to predict a speed; without it the next poll corrects the guess.
  useLoad(speedSettings.useValue(server) ? null : serverKeyAt(server), () => speedSettings.load(server));
  const [drag, setDrag] = useState<SpeedDrag>();
  const [sending, setSending] = useState<SpeedPress[]>();
  const drop = useRef<() => void>(undefined);
  // A drag listens on the window, so it must be dropped when the knob unmounts.
  useEffect(() => () => drop.current?.(), []);

  const send = async (presses: SpeedPress[]) => {
    if (presses.length === 0) return;
    setSending(presses);
    onUsed();
    // Waits for each command before the next, because the steps build on one another: a return to
    // the start speed may begin with 'speed0' and climb from 1.
    for (const [action] of presses) await ctl(action);
    // A later batch may have replaced this one, and its prediction must stay.
    setSending((current) => (current === presses ? undefined : current));
  };

  const onPointerDown = (event: PointerEvent) => {
    preventWhileKeyboardUp(event);
    if (!isMainPress(event)) return;
    drop.current?.();
    drop.current = followSpeedDrag(event.nativeEvent, speed, setDrag, (ended) => void pressesOf(ended).then(send));
  };

  const onKeyDown = (event: KeyboardEvent) => {
    const step = arrowSteps[event.key];
    if (!step || leavesSlider(event)) return;
    event.preventDefault();
    // At the end of the ladder the list is empty, and `send` then does nothing, not even call
    // onUsed.
    void send(speedPresses(speed, step));
  };

  // The drag's preview comes first, then the prediction, then the reported speed. At 1.5, an
  // upward drag of 70 px is past the 64 px needed and shows 2.
  const shown = (drag && previewOf(drag)) ?? sending?.at(-1)?.[1] ?? speed;
  return (
    <span className="row2-speed">
      <span
        className={classNames('knob-value speed-drag', drag && 'held')}
        role="slider"
        tabIndex={0}
        data-testid="speed-drag"
        data-no-sheet-drag=""
        data-no-seek=""
        // Arrow keys on their way through the player don't change the speed.
        data-dpad-aside=""
        aria-orientation="vertical"
        aria-label={t('speech.speed')}
        aria-valuemin={slowestSpeed}
        aria-valuemax={fastestSpeed}
        aria-valuenow={shown}
        aria-valuetext={t('speech.speedIs', { speed: speedLabel(t, shown) })}
        title={t('speech.speedDragTip')}
        onPointerDown={onPointerDown}
        onKeyDown={onKeyDown}
      >
        <span>{speedLabel(t, shown)}</span>
      </span>
    </span>
  );
}
