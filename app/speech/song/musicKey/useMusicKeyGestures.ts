import { usePlayerKeyGestures } from '~/speech/player/gestures/usePlayerKeyGestures';
import { useBalance } from '~/speech/song/levels/useBalance';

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
export function useMusicKeyGestures(enabled: boolean, { step, can, open }: MusicKeyHandlers) {
  const { value: balance, save } = useBalance();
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
