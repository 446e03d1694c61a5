import type { DeviceEntry, RuleRow } from '~/core/api/devices/devices';
import { own } from '~/lib/data/records';
import { deviceKinds } from './deviceLabels';

/** The kinds and rules that a server knows. */
export interface RuleTable {
  kinds: string[];
  table: RuleRow[];
}

export const offeredKinds = (rules?: RuleTable) => (rules?.kinds.length ? rules.kinds : deviceKinds);

/** A device's rules with their values. Without a table they are listed by id and cannot be changed. */
export function shownRules({ rules: values = {} }: DeviceEntry, rules?: RuleTable) {
  const bare = (id: string): RuleRow => ({ id, label: id, choices: [], pairing: false });
  const rows = rules?.table.length ? rules.table : Object.keys(values).map(bare);
  return rows.flatMap((row) => {
    const state = own(values, row.id);
    return state && !row.pairing ? { row, ...state } : [];
  });
}
