import { translate } from './runtime';

/** A text as a sentence, with the full stop of the language unless it has one, and the sentence that follows. */
export const formatSentence = (text: string, next = '') => translate('common.sentences', { text, next }).trimEnd();
