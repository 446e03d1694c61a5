import type { StageRecord } from '~/core/api/devices/stage';

/** The server's stage record, and whether the user has left the stage since. */
export interface HeldStage {
  record: StageRecord | null;
  left: boolean;
}

/** Applies a new record. A stage that the user has left stays closed until there is something new to show. */
export function withRecord(held: HeldStage, record: StageRecord | null): HeldStage {
  const before = held.record;
  if (record === before) return held;
  const begins = record?.mode === 'auto' ? record.live && !before?.live : record?.at !== before?.at;
  return { record, left: held.left && !begins && record?.mode === before?.mode };
}

/** What takes the screen: what plays now, a dark cover until something does, or nothing. */
export function stageOf({ record, left }: HeldStage): 'stage' | 'dark' | 'none' {
  if (left || !record) return 'none';
  if (record.mode === 'on') return 'stage';
  if (record.mode !== 'auto') return 'none';
  return record.live ? 'stage' : 'dark';
}

/** Whether the server may start the stage at any moment. */
export const holdsStage = (record: StageRecord | null) => record !== null && !['', 'off'].includes(record.mode);
