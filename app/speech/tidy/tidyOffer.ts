import type { TidyRequest } from '~/core/api/speech/voiceInput';
import { storedFlag, useStore } from '~/lib/store';
import { collapseSpaces, wholeWords, wordLetter } from '~/lib/text';

const voiceCheckOn = storedFlag('mivora.voiceCheck', true);
const tidyOfferOn = storedFlag('mivora.tidyOffer', true);

/** Whether this device has dictated words checked for sense before they send themselves. */
export const useVoiceCheckOn = () => useStore(voiceCheckOn);
export const setVoiceCheckOn = (on: boolean) => voiceCheckOn.set(on);

/** Whether this device offers a tidied version of messy messages to people. */
export const useTidyOfferOn = () => useStore(tidyOfferOn);
export const setTidyOfferOn = (on: boolean) => tidyOfferOn.set(on);

const shortestMessy = 12;

/** Sounds that are a word in none of the app's languages. */
const meaninglessSound = wholeWords(
  'u+h+m*|u+mm+|e+r+m+|a+h+m+|h+mm+|ehm+|eu+h+|[äö]+h+m*|えーっ?と|えっと|ええと|あのー+|呃+',
);
/** What also means something is a filler only between commas. "Um" and "er" are words of German sentences even there. */
const setOff = [
  'you know|i mean|sort of|kind of|basically',
  'no,? wait|sorry,? i mean|scratch that|(?:or )?rather',
].join('|');
const filler = new RegExp(`^u+m,|(?:^|[,;.…] )(?:${setOff}),`, 'i');
/** Recognisers write no comma after these. */
const dictatedFiller = /[,;.…] (?:i mean|or rather|scratch that)(?!\p{L})/iu;
const word = String.raw`[\p{L}\p{M}\p{N}'’]+`;
/**
 * At least three words said again before the sentence goes on. "Nous nous voyons", "poco a poco a poco" and "what I do I do
 * well" repeat fewer on purpose, and "ein Bier ist ein Bier ist ein Bier" comes back to its first word.
 */
const repeat = wholeWords(String.raw`((${word})(?: (?!\2 )${word}){2,4}) \1 (?!\2(?!${wordLetter}))${word}`);
/** Who types leaves a blank after the dots, and the same room on both sides of a dash. */
const restart = /[\p{L}\p{N}](?:-- | ?(?:\.\.\.|…))[\p{L}\p{N}]/u;

/** Whether a text reads like raw speech: fillers, repeats, second thoughts, or no punctuation. */
export function looksMessy(given: string, isDictated = false): boolean {
  const text = collapseSpaces(given);
  if (text.length < shortestMessy) return false;
  if ([meaninglessSound, filler, repeat, restart].some((sign) => sign.test(text))) return true;
  if (isDictated && dictatedFiller.test(text)) return true;
  const words = text.split(' ').length;
  if (words >= 8 && !/[\p{Terminal_Punctuation}…]/u.test(text)) return true;
  // Friends type without capitals, so that counts only for dictated words. "iPhone" may begin a sentence, too.
  return isDictated && words >= 4 && /^\p{Ll}+(?!\p{L})/u.test(text);
}

/** What a conversation tells the voice input about tidying. */
export interface TidySettings {
  on: boolean;
  /** The other person's name; absent in a chat with an agent. */
  person?: string;
  /** The last lines of the chat. */
  chat(): string;
  /** The register last used in this chat. */
  intent?: string;
}

/** Whether a tidied version of some words is worth offering. Never for a message to an agent. */
export const tidyOfferApplies = (
  tidy: TidySettings | undefined,
  words: string,
  isDictated = false,
): tidy is TidySettings => Boolean(tidy?.on && tidy.person) && looksMessy(words, isDictated);

/** The request that tidies words for a chat. With a register it rewrites them even when they are clean. */
export const tidyRequest = (tidy: TidySettings, text: string, session?: string, say?: string): TidyRequest => ({
  text,
  session,
  recipient: tidy.person,
  context: tidy.chat(),
  say,
  ...(tidy.intent && { force: true, intent: tidy.intent }),
});

const vettedMs = 60_000;

const markedAt = new Map<string, number>();

/** Marks a text as checked or tidied already, so that sending it does not offer to tidy it again. */
export function rememberVetted(text: string, now = Date.now()): void {
  const key = collapseSpaces(text);
  if (!key) return;
  for (const [old, at] of markedAt) if (now - at > vettedMs) markedAt.delete(old);
  markedAt.set(key, now);
}

/** Whether a text was marked within the last minute. Uses the mark up. */
export function takeVetted(text: string, now = Date.now()): boolean {
  const key = collapseSpaces(text);
  const at = markedAt.get(key);
  markedAt.delete(key);
  return at !== undefined && now - at <= vettedMs;
}
