/** A text without accents and capitals, and with full-width signs as plain ones. */
export const plainText = (text: string) =>
  text
    .normalize('NFKD')
    .replace(/[\u0300-\u036f]/g, '')
    .normalize('NFC')
    .toLowerCase();

const plainWords = (text: string) => plainText(text).match(/[\p{L}\p{N}]+/gu) ?? [];

/** A phrase as its plain words, with a blank between them. */
export const plainPhrase = (text: string) => plainWords(text.replace(/['’]/g, '')).join(' ');

const politePhrases = `
  please, thanks, thank you, thanks a lot, thank you very much, thank you so much, bitte, danke, danke schön, danke sehr, vielen dank,
  por favor, gracias, muchas gracias, s'il te plaît, s'il t'plaît, s'il vous plaît, merci, merci beaucoup, merci bien,
  per favore, per piacere, grazie, grazie mille, snälla, tack, tack så mycket, tusen tack, tack snälla,
  请, 請, 麻烦你, 谢谢, 謝謝, 谢谢你, 謝謝你, 谢谢您, 多谢,
  ください, 下さい, お願い, お願いします, おねがいします, お願いいたします, ありがとう, ありがとうございます,
  ありがとうございました, どうも
`
  .split(',')
  .map((phrase) => plainWords(phrase).join(''))
  // A longer phrase may begin with a shorter one.
  .sort((a, b) => b.length - a.length)
  .join('|');
const politeEnds = new RegExp(`^(?:${politePhrases})+|(?:${politePhrases})+$`, 'g');

/** "对对对", which has no blanks between its words. "ええ" is a yes, and "え？" isn't. */
const repeated = /^((?!え)[^a-z\d]+?)\1+$/;

/**
 * A phrase as it is compared with others: accents, capitals, marks, blanks and words of please or thanks around it don't
 * matter, and a word said several times counts once.
 */
function wholePhrase(text: string): string {
  const words = plainWords(text);
  return words
    .filter((word, at) => word !== words[at - 1])
    .join('')
    .replace(politeEnds, '')
    .replace(repeated, '$1');
}

/** Makes a function that finds the command that a whole text is. The phrases of a command are separated by commas. */
export function phraseFinder<Command extends string>(table: Record<Command, string>) {
  const commands = new Map<string, ReadonlySet<string>>(
    Object.entries<string>(table).map(([command, phrases]) => [command, new Set(phrases.split(',').map(wholePhrase))]),
  );
  return <Asked extends Command>(heard: string, among: readonly Asked[]): Asked | null => {
    const said = wholePhrase(heard);
    return (said && among.find((command) => commands.get(command)?.has(said))) || null;
  };
}
