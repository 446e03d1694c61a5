import * as v from 'valibot';
import { storedStore } from '~/lib/store';

/**
 * The last press of pause or resume, for the tab that reads aloud; null once the user has asked for another reply, which is
 * not to stay paused.
 */
export const pressedPause = storedStore(
  'mivora.webSpeechPause',
  v.nullable(v.object({ paused: v.boolean(), at: v.number() })),
  null,
);
