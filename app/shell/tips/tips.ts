import { readStored, writeStored } from '~/lib/storage';
import { storedFlag, useStore } from '~/lib/store';

const tipsOff = storedFlag('mivora.tipsOff');

export const tipsOn = () => !tipsOff.get();
export const setTipsOn = (on: boolean) => tipsOff.set(!on);
export const useTipsOn = () => !useStore(tipsOff);

/** What a tip's record says once the user wants it no more; until then it counts the showings. */
const never = 'done';

/** Counts one more showing of a tip and answers true, unless it has had its times or is put away. */
export function countShowing(key: string, times: number): boolean {
  const record = readStored(key);
  const shown = Number(record) || 0;
  if (record === never || shown >= times) return false;
  const next = String(shown + 1);
  writeStored(key, next);
  // A device that forgets the count would show the tip for ever.
  return readStored(key) === next;
}

export const putTipAway = (key: string) => writeStored(key, never);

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
  // Who holds such a record in memory reads it again, as after a change in another tab.
  window.dispatchEvent(new StorageEvent('storage'));
  setTipsOn(true);
}
