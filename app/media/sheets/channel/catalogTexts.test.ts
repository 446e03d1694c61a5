/*
 * Checks which endings catalogName cuts from a channel's name.
 */
import { expect, test } from 'vitest';
import { catalogName } from './catalogTexts';

// "Off Topic" stays whole because the ending needs a dash before it.
test.each([
  ['Okoro Trio - Topic', 'Okoro Trio'],
  ['Okoro Trio-topic', 'Okoro Trio'],
  ['TidepoolVEVO', 'Tidepool'],
  ['Tidepool VEVO - Topic', 'Tidepool'],
  ['Off Topic', 'Off Topic'],
])('the channel “%s” is looked up as “%s”', (channel, name) => expect(catalogName(channel)).toBe(name));
