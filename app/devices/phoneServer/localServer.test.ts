/*
 * Checks what keepRunningNeeds makes of battery exemption, child limit and setup state.
 */
import { expect, test } from 'vitest';
import { keepRunningNeeds } from './localServer';

// The first two rows differ only in `applied`, which turns an unknown limit from null into false.
// In the last, the exemption is missing, but a running setup prevents reapplying.
test.each([
  [true, null, false, 'idle', { childLimit: null, offersFix: true, reapplies: false }],
  [true, null, true, 'idle', { childLimit: false, offersFix: false, reapplies: false }],
  [true, null, true, 'done', { childLimit: false, offersFix: true, reapplies: false }],
  [false, true, true, 'idle', { childLimit: true, offersFix: true, reapplies: true }],
  [false, false, true, 'running', { childLimit: false, offersFix: true, reapplies: false }],
] as const)('exempt %s, limit %s, applied %s, stage %s', (batteryExempt, childLimit, applied, stage, needs) => {
  const status = { termux: true, boot: true, batteryExempt, childLimit };
  expect(keepRunningNeeds(status, { applied, stage, detail: '' })).toEqual(needs);
});
