/*
 * Shows a tip beside the key that leaves full screen, with one text for locked full screen and
 * others for the unlocked kind. Each kind has its own stored record of showings, which decides
 * whether the tip is due and is updated when one is counted. Dismissing the tip ends both kinds.
 */
import type { RefObject } from 'react';
import * as v from 'valibot';
import { useTranslate } from '~/i18n/runtime';
import { readStored, writeStored } from '~/lib/storage';
import { parseStored } from '~/lib/store';
import { useFullScreenOnScroll, usePinned } from '~/shell/bars/bars';
import { Tip } from '~/shell/tips/Tip';
import { useCountedTip } from '~/shell/tips/useTip';

const key = 'mivora.fullScreenTips3';
const olderKey = 'mivora.fullScreenTips2';
const mostShowings = 3;
const pauseMs = 24 * 60 * 60 * 1_000;

const kinds = ['fold', 'locked'] as const;
type TipKind = (typeof kinds)[number];

const number = v.fallback(v.number(), 0);
const showings = v.object({ n: number, at: number, done: v.fallback(v.optional(v.boolean()), undefined) });
/**
 * The fallbacks work at each level, so one damaged entry reads as undefined without costing the
 * other its count.
 */
const recordSchema = v.fallback(v.record(v.string(), v.fallback(v.optional(showings), undefined)), {});
type TipRecord = v.InferOutput<typeof recordSchema>;

const shownOnce = { n: 1, at: 0 };

function readRecord(): TipRecord {
  const text = readStored(key);
  if (text) return parseStored(text, recordSchema, {});
  // Used only until the newer key has a value. A kind in the older list counts as shown once, long
  // ago: `['fold']` gives `{ fold: { n: 1, at: 0 } }`, which leaves two showings.
  const older = parseStored(readStored(olderKey), v.array(v.unknown()), []);
  return Object.fromEntries(kinds.filter((kind) => older.includes(kind)).map((kind) => [kind, shownOnce]));
}

const writeRecord = (record: TipRecord) => writeStored(key, JSON.stringify(record));

const neverShown = { n: 0, at: 0, done: false };

/** False once a full-screen tip has been shown often enough for now, or dismissed. */
function isTipDue(kind: TipKind, now: number): boolean {
  const { n, at, done } = readRecord()[kind] ?? neverShown;
  // At most three showings, at least 24 hours apart; an `at` of 0 never delays one.
  return !done && n < mostShowings && now - at >= pauseMs;
}

/** Counts a showing of a full-screen tip. */
function countTip(kind: TipKind, now: number): void {
  const record = readRecord();
  writeRecord({ ...record, [kind]: { n: (record[kind]?.n ?? 0) + 1, at: now } });
}

/** Dismisses the full-screen tips for good. */
function endTips(): void {
  const record = readRecord();
  // The order of the spreads matters: a stored count replaces the zeros, and `done` overrides
  // both.
  writeRecord(Object.fromEntries(kinds.map((kind) => [kind, { ...neverShown, ...record[kind], done: true }])));
}

const shownMs = 10_000;

/** Explains full screen, the first few times. */
export function BarsTip({ anchor }: { anchor: RefObject<HTMLElement | null> }) {
  const t = useTranslate();
  const foldsOnScroll = useFullScreenOnScroll();
  const kind = usePinned() ? 'locked' : 'fold';
  const [shown, hide] = useCountedTip({
    when: true,
    occasion: kind,
    shownMs,
    hasShowingsLeft: () => isTipDue(kind, Date.now()),
    count: () => countTip(kind, Date.now()),
  });
  if (!shown) return null;
  const never = () => {
    hide();
    endTips();
  };
  return (
    <Tip name="bars-tip" aim={() => anchor.current} axis="y" onClose={hide} onNever={never}>
      {t(kind === 'locked' ? 'fullScreen.tipLocked' : foldsOnScroll ? 'fullScreen.tipFold' : 'fullScreen.holdToLock')}
    </Tip>
  );
}
