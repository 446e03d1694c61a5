import type { MusicBedSetting } from '~/core/api/media/musicBed';

/** How loud speech and music are, in percent. A positive balance lowers the music, a negative one the speech. */
export const balanceShares = (balance: number) => ({
  speech: 100 + Math.min(0, balance),
  music: 100 - Math.max(0, balance),
});

/** The balance that gives music this share. Full music leaves lowered speech as it is. */
export const balanceForMusicShare = (share: number, stored: number) =>
  share < 100 ? 100 - share : Math.min(0, stored);

export interface RangeSetting extends MusicBedSetting {
  min: number;
  max: number;
  value: number;
}

/** Whether a setting describes a slider completely. */
export function isValidRange(setting: MusicBedSetting | undefined): setting is RangeSetting {
  if (setting?.kind !== 'range') return false;
  const { min, max, value } = setting;
  return min !== undefined && max !== undefined && max > min && typeof value === 'number';
}

/** A value with its unit, and with a plus sign on a scale that also goes below zero: "+3 dB". */
export const levelValueText = ({ min = 0, unit }: Pick<MusicBedSetting, 'min' | 'unit'>, value: number) =>
  `${value > 0 && min < 0 ? '+' : ''}${value}${unit ? ` ${unit}` : ''}`;

/** What a `RangeRow` needs to show a setting. */
export const rangeProps = (setting: RangeSetting) => ({
  value: setting.value,
  min: setting.min,
  max: setting.max,
  step: setting.step && setting.step > 0 ? setting.step : 1,
  format: (value: number) => levelValueText(setting, value),
});

/** A gain in dB as the phone's level, from 5 to 100. */
export const gainToLevel = (decibels: number) => Math.round(Math.min(100, Math.max(5, 100 * 10 ** (decibels / 20))));
