import { storedFlag, useStore } from '~/lib/store';

const blocked = storedFlag('mivora.blockOffensive');

/** Whether the phone's recogniser masks swear words in what the user says. */
export const blocksOffensive = blocked.get;
export const setBlockOffensive = blocked.set;
export const useBlockOffensive = () => useStore(blocked);
