/*
 * Checks how a stored path, split at "|", narrows four names by place, and what it leaves to
 * choose from.
 */
import { expect, test } from 'vitest';
import { narrowByPlace, type Place } from './placePath';

/**
 * "Di" has no place: she counts among the 4 everywhere, but in no country.
 */
const places: Record<string, Place> = {
  Ada: { country: 'Norway', state: 'Vestland', city: 'Bergen' },
  Bo: { country: 'Norway', state: 'Troms' },
  Cy: { country: 'Mali' },
};
const narrow = (wanted: string) => narrowByPlace(['Ada', 'Bo', 'Cy', 'Di'], (name) => places[name], wanted.split('|'));

// Nobody is in Voss, so that path ends at Vestland.
test.each([
  ['', '', 4, 'Norway 2, Mali 1'],
  ['Norway', 'Norway', 2, 'Troms 1, Vestland 1'],
  ['Norway|Vestland|Voss', 'Vestland', 1, 'Bergen 1'],
  ['Norway|Vestland|Bergen|Nordnes', 'Bergen', 1, ''],
  ['Peru|Vestland', '', 4, 'Norway 2, Mali 1'],
])('the stored path "%s" ends at "%s"', (wanted, where, here, next) => {
  const found = narrow(wanted);
  expect([found.where, found.here, found.next.map((pair) => pair.join(' ')).join(', ')]).toEqual([where, here, next]);
  // The filter must agree with the count.
  expect(['Ada', 'Bo', 'Cy', 'Di'].filter(found.matches)).toHaveLength(here);
});
