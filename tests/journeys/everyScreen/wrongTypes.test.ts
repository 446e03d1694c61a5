/*
 * Walks the screens with the fields that seed 1 spoils, and expects no faults.
 */
import { expect, test } from 'vitest';
import { wrongTypes } from './spoilAnswers';
import { faultsWhenSpoiled } from './spoiledWalk';
import { walkTimeout } from './Walk';

test('no screen breaks when the answers hold wrong types', walkTimeout, async () => {
  expect(await faultsWhenSpoiled(wrongTypes('1'))).toEqual([]);
});
