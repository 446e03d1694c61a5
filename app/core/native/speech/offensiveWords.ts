import * as v from 'valibot';
import { flagForm, storedStore, useStore } from '~/lib/store';

const blocked = storedStore('mivora.blockOffensive', v.boolean(), false, flagForm);

/** Whether the phone's recogniser masks swear words in what the user says. */
export const blocksOffensive = blocked.get;
export const setBlockOffensive = blocked.set;
export const useBlockOffensive = () => useStore(blocked);
