import { own } from '~/lib/data/records';
import type { TextKey, Translate } from './runtime';

/** The label of a word from a server. A word that the table lacks is shown as it came, unless there is a fallback. */
export function labelFrom(t: Translate, labels: Record<string, TextKey>, word: string, fallback = word): string {
  const key = own(labels, word);
  return key ? t(key) : fallback;
}
