import * as v from 'valibot';
import { listen, mirror, registerNativePlugin } from '~/core/device/bridge';
import { field, numeric } from '~/lib/data/fields';
import { cut } from '~/lib/text';

/** The player as the shell renders it outside the page. */
export interface PlayerCard {
  /** A reply is being read now. */
  live: boolean;
  title: string;
  time: string;
  /** 0 to 1, or -1 when there is none. */
  progress: number;
  speed: string;
  /** The speed is the normal one. */
  normal: boolean;
  /** Keep reading: 1 on, 0 off, -1 not offered. */
  keep: number;
  /** Where the sentences begin, 0 to 1. */
  marks: number[];
  words?: string;
  next?: string;
  /** The last reply can be played again. */
  replay?: boolean;
  scope?: string;
  /** The heading of the choice of scopes, then its labels. */
  scopeNames?: string[];
}

const titleLength = 120;
const wordsLength = 600;
const mostMarks = 400;
const progressSteps = 200;
const markSteps = 10_000;

const roundTo = (steps: number, value: number) => Math.round(value * steps) / steps;
const shorten = (words: string | undefined, length: number) => cut((words ?? '').trim(), length);

interface PlayerPlugin {
  player(card: PlayerCard): Promise<unknown>;
}

const plugin = registerNativePlugin<PlayerPlugin>('Screen');
const mirrorCard = mirror((card: PlayerCard) => plugin.player(card));

/** Shows the player in the shell. Its position is rounded, so that not every moment of playing is a change. */
export const setPlayerCard = (card: PlayerCard) =>
  mirrorCard({
    ...card,
    title: shorten(card.title, titleLength),
    words: shorten(card.words, wordsLength),
    next: shorten(card.next, wordsLength),
    progress: card.progress < 0 ? -1 : roundTo(progressSteps, card.progress),
    marks: card.marks.slice(0, mostMarks).map((mark) => roundTo(markSteps, mark)),
  });

export const onPlayerKey = (listener: (key: string) => void) =>
  listen('Screen', 'playerKey', field('key', v.string()), listener);

const within = v.pipe(numeric, v.minValue(0), v.maxValue(1));
const clamped = v.pipe(
  numeric,
  v.transform((at) => Math.min(1, Math.max(0, at))),
);
const seek = v.union([
  v.object({ phase: v.literal('cancel'), at: v.fallback(clamped, 0) }),
  v.object({ phase: v.fallback(v.picklist(['move', 'end']), 'move'), at: within }),
]);

/** A drag on the player's line: "move" while it lasts, then "end" or "cancel". */
export const onPlayerSeek = (listener: (at: number, phase: 'move' | 'end' | 'cancel') => void) =>
  listen('Screen', 'playerSeek', seek, ({ at, phase }) => listener(at, phase));
