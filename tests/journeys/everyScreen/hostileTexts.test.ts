/*
 * Runs `faultsWhenSpoiled` with `hostileTexts` and passes only when the list it resolves to is
 * empty.
 */
import { expect, test } from 'vitest';
import { hostileTexts } from './spoilAnswers';
import { faultsWhenSpoiled } from './spoiledWalk';
import { walkTimeout } from './Walk';

test(
  'no screen breaks or runs anything when the answers hold markup, scripts and huge texts',
  walkTimeout,
  async () => {
    expect(await faultsWhenSpoiled(hostileTexts)).toEqual([]);
  },
);
