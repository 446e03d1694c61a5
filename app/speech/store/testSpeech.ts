import * as v from 'valibot';
import { speechNow } from '~/core/api/speech/speech';
import type { SpeechRecord } from '~/core/speech/speechState';

/** For tests: a speech record with the defaults of an idle server. */
export const speechRecord = (fields: Partial<SpeechRecord> = {}): SpeechRecord => ({
  ...v.parse(speechNow, {}),
  server: '',
  ...fields,
});
