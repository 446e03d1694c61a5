import { storedFlag, useStore } from '~/lib/store';

const tucked = storedFlag('mivora.chat.suggestionTucked');

/** Whether the chips are folded into one line that scrolls. */
export const useSuggestionTucked = () => ({ on: useStore(tucked), toggle: () => tucked.set((on) => !on) });
