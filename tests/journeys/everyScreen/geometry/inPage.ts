import { hardToPress, overlappingKeys, shownKeys } from './keys';
import { openLayer } from './layout';
import {
  brokenWords,
  cutOffHints,
  cutOffTexts,
  shownTexts,
  textOverText,
  textsOutsideKeys,
  textsUnderKeys,
} from './texts';
import { isBehindQuestion, threadFaults } from './thread';

/** Runs in the page. Broken words come apart, because only the test knows which are the app's own. */
export function findFaults(): { faults: string[]; broken: string[] } {
  const layer = openLayer();
  const keys = shownKeys(layer).filter(({ element }) => !isBehindQuestion(element));
  const texts = shownTexts(layer);
  const faults = [
    ...overlappingKeys(keys),
    ...textOverText(texts),
    ...textsUnderKeys(
      texts,
      keys.map(({ element }) => element),
    ),
    ...cutOffTexts(texts),
    ...textsOutsideKeys(texts),
    ...cutOffHints(layer),
    // These scroll, so they come last.
    ...hardToPress(keys),
    ...(layer === document.body ? threadFaults(texts) : []),
  ];
  return { faults: [...new Set(faults)], broken: brokenWords(texts) };
}
