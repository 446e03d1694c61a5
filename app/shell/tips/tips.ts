import { readStored, writeStored } from '~/lib/storage';
import { storedFlag, useStore } from '~/lib/store';

const tipsOff = storedFlag('mivora.tipsOff');

export const setTipsOn = (on: boolean) => tipsOff.set(!on);
export const useTipsOn = () => !useStore(tipsOff);

/** The stored value of a tip dismissed for good; any other value is the number of showings. */
const never = 'done';

const showings = (key: string) => Number(readStored(key)) || 0;

/** False once a tip was shown often enough, or dismissed. */
export const hasShowingsLeft = (key: string, times: number) => readStored(key) !== never && showings(key) < times;

/** Counts a showing of a tip and returns true, or returns false if it has none left. */
export function countShowing(key: string, times: number): boolean {
  if (!hasShowingsLeft(key, times)) return false;
  const next = String(showings(key) + 1);
  writeStored(key, next);
  // If storage fails, the tip would otherwise show for ever.
  return readStored(key) === next;
}

export const dismissTipForever = (key: string) => writeStored(key, never);

const records = [
  'mivora.chat.nameTip',
  'mivora.backHoldTip',
  'mivora.chat.followTip',
  'mivora.toolsTip',
  'mivora.bedIntroTip',
  'mivora.chipsTip',
  'mivora.chipSendTip',
  'mivora.actionChipTip',
  'mivora.chipsMoreTip',
  'mivora.renameAutoTip',
  'mivora.chat.keepReadingTip',
  'mivora.chat.speedDragTip',
  'mivora.player.stepTip',
  'mivora.songTip',
  'mivora.musicLevelTip',
  'mivora.mediaInfoTip',
  'mivora.practiceInfoTip',
  // These keep more than a count.
  'mivora.holdTip',
  'mivora.handsFreeTip',
  'mivora.fullScreenTips3',
  'mivora.fullScreenTips2',
];

/** Lets every tip show again, as often as on a new device. */
export function resetTips(): void {
  for (const key of records) writeStored(key, '');
  // Makes stored stores read these keys again, as after a change in another tab.
  window.dispatchEvent(new StorageEvent('storage'));
  setTipsOn(true);
}
