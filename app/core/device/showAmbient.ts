import * as v from 'valibot';
import { flagForm, storedStore } from '~/lib/store';

/** Whether pictures that only set the mood of a reply are shown; those that tell something always are. */
export const showAmbient = storedStore('mivora.chat.showAmbient', v.boolean(), false, flagForm);
