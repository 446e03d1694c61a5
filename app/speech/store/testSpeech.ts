import * as v from 'valibot';
import { type SpeechNow, speechNow } from '~/core/api/speech/speech';

/** For tests: a speech record with the defaults of an idle server. */
export const speechRecord = (fields: Partial<SpeechNow> = {}): SpeechNow => ({ ...v.parse(speechNow, {}), ...fields });
