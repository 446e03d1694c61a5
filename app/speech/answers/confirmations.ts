import { spokenPhrases } from '~/i18n/spokenPhrases';
import { collapseSpaces } from '~/lib/text';

const confirmText = (text: string) =>
  collapseSpaces(
    text
      .toLowerCase()
      .replace(/[’`]/g, "'")
      .replace(/[^\p{L}\p{N}'\s]/gu, ' '),
  );

/** What the prompts of all languages tell the user to say: at 0 to accept, at 1 to decline. */
const prompted = (prompt: 'composer.handsFree.didYouMean' | 'composer.tidy.sendThis', at: 0 | 1) =>
  Object.values(spokenPhrases).flatMap((phrases) => phrases[prompt]?.[at] ?? []);

const phraseSet = (listed: string, ...more: string[]) => new Set([...listed.split(','), ...more].map(confirmText));

const yesPhrases = phraseSet(
  `yes, yeah, yep, yup, yes please, right, correct, exactly, that's right, that is right, that's it, that is it,
  yes exactly, yes correct, yes that's right, yes that is right, sure, ok, okay, send it, yes send it, go ahead,
  affirmative, uh huh, mhm, yes i did, i did,
  ja, ja genau, genau, richtig, stimmt, ja bitte, jawohl, ja det stämmer, det stämmer, japp, precis, korrekt,
  sí, si, claro, correcto, exacto, eso es, sì, esatto, giusto, certo, oui, exactement, c'est ça, ouais, d'accord,
  はい, うん, そう, そうです, ええ, 是, 是的, 对, 对的, 没错, 好`,
  ...prompted('composer.handsFree.didYouMean', 0),
  ...prompted('composer.tidy.sendThis', 0),
);

const noPhrases = phraseSet(
  `no, nope, nah, no no, wrong, not quite, incorrect, that's wrong, that is wrong, no thanks, no that's wrong,
  no that is wrong, that's not it, that is not it, no i did not, no i didn't, not really,
  nein, falsch, nej, fel, non, pas du tout, no es eso, sbagliato,
  いいえ, いや, ちがう, 違う, 違います, 不, 不是, 不对, 错了`,
  ...prompted('composer.handsFree.didYouMean', 1),
);

const sendMinePhrases = phraseSet(
  `send mine, send my own, send it as is, send as is, as is, mine, my own, the original, send the original, original,
  leave it, leave it as it is, keep mine, send my version, send mine as is,
  meine, das original, la mía, el original, le mien, l originale, l'originale, min egen, mitt eget, そのまま, 原文`,
  ...prompted('composer.tidy.sendThis', 1),
);

/** Reads a spoken yes or no in any of the app's languages. A repeated word ("no no no") counts once. */
export function yesNoAnswer(text: string): 'yes' | 'no' | null {
  const words = confirmText(text).split(' ');
  const phrase = new Set(words).size === 1 ? (words[0] ?? '') : words.join(' ');
  if (yesPhrases.has(phrase)) return 'yes';
  return noPhrases.has(phrase) ? 'no' : null;
}

/** Reads the answer to "Send this one?": the tidied text, or the user's own words. */
export function tidyChoice(text: string): 'tidy' | 'mine' | null {
  if (sendMinePhrases.has(confirmText(text))) return 'mine';
  const answer = yesNoAnswer(text);
  return answer && (answer === 'yes' ? 'tidy' : 'mine');
}
