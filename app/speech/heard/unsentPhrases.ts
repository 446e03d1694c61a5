import * as v from 'valibot';
import { validItems } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';

const mostRemembered = 20;

/** What the user has said and not sent, wherever that was. No later hands-free message takes it along. */
const unsentPhrases = storedStore('mivora.chat.unsentPhrases', validItems(v.string()), []);

/** A dictated comma or line break would be found in every draft. */
const hasLetters = (phrase: string) => /[\p{L}\p{N}]/u.test(phrase);

export const rememberUnsent = (...phrases: string[]) =>
  unsentPhrases.set((all) => [...new Set([...all, ...phrases.filter(hasLetters)])].slice(-mostRemembered));

export const forgetUnsent = (phrases: string[]) =>
  unsentPhrases.set((all) => all.filter((phrase) => !phrases.includes(phrase)));

export const hasUnsent = (text: string) => unsentPhrases.get().some((phrase) => text.includes(phrase));
