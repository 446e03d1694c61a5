import type { Language } from '~/i18n/languages';

/** Turns "English word → its translations" around, for looking up a heard word. */
const toEnglish = (translations: Record<string, string>): ReadonlyMap<string, string> =>
  new Map(Object.entries(translations).flatMap(([english, words]) => words.split(' ').map((word) => [word, english])));

const answerWordMaps: Partial<Record<Language, ReadonlyMap<string, string>>> = {
  es: toEnglish({
    first: 'primero primera primer',
    second: 'segundo segunda',
    third: 'tercero tercera tercer',
    fourth: 'cuarto cuarta',
    fifth: 'quinto quinta',
    last: 'último última ultimo ultima',
    middle: 'medio',
    number: 'número numero',
    option: 'opción opcion',
    the: 'el la lo los las por',
    a: 'un una',
    one: 'uno',
    two: 'dos',
    three: 'tres',
    four: 'cuatro',
    five: 'cinco',
    please: 'favor',
    yes: 'sí',
    no: 'no',
    and: 'y',
    or: 'o',
    of: 'de del',
    want: 'quiero',
  }),
  fr: toEnglish({
    first: 'premier première premiere',
    second: 'deuxième deuxieme second seconde',
    third: 'troisième troisieme',
    fourth: 'quatrième quatrieme',
    fifth: 'cinquième cinquieme',
    last: 'dernier dernière derniere',
    middle: 'milieu',
    number: 'numéro numero',
    option: 'option',
    the: 'le la les l s',
    a: 'un une',
    one: 'celui celle',
    two: 'deux',
    three: 'trois',
    four: 'quatre',
    five: 'cinq',
    please: 'plaît plait',
    yes: 'oui',
    no: 'non',
    not: 'pas ne',
    and: 'et',
    or: 'ou',
    of: 'de du',
    it: 'il',
    you: 'vous',
    i: 'je',
    take: 'prends',
  }),
  de: toEnglish({
    first: 'erste erster erstes ersten',
    second: 'zweite zweiter zweites zweiten',
    third: 'dritte dritter drittes dritten',
    fourth: 'vierte vierter viertes vierten',
    fifth: 'fünfte fünfter fünftes fünften',
    last: 'letzte letzter letztes letzten',
    middle: 'mittlere mittleren',
    number: 'nummer',
    option: 'option',
    the: 'der die das den dem',
    a: 'ein eine einen',
    one: 'eins',
    two: 'zwei',
    three: 'drei',
    four: 'vier',
    five: 'fünf',
    please: 'bitte',
    yes: 'ja',
    no: 'nein',
    not: 'nicht',
    and: 'und',
    or: 'oder',
    i: 'ich',
    take: 'nehme nimm',
  }),
  it: toEnglish({
    first: 'primo prima',
    second: 'secondo seconda',
    third: 'terzo terza',
    fourth: 'quarto quarta',
    fifth: 'quinto quinta',
    last: 'ultimo ultima',
    middle: 'centrale',
    number: 'numero',
    option: 'opzione',
    the: 'il lo la i gli le l per',
    a: 'un una',
    one: 'uno quella quello',
    two: 'due',
    three: 'tre',
    four: 'quattro',
    five: 'cinque',
    please: 'favore',
    yes: 'sì si',
    no: 'no',
    not: 'non',
    and: 'e',
    or: 'o',
    of: 'di',
    take: 'prendo',
  }),
  sv: toEnglish({
    first: 'första forsta',
    second: 'andra',
    third: 'tredje',
    fourth: 'fjärde fjarde',
    fifth: 'femte',
    last: 'sista',
    middle: 'mittersta',
    number: 'nummer',
    option: 'alternativ alternativet',
    the: 'den det',
    a: 'en ett',
    two: 'två tva',
    three: 'tre',
    four: 'fyra',
    five: 'fem',
    thanks: 'tack',
    yes: 'ja',
    no: 'nej',
    not: 'inte',
    and: 'och',
    or: 'eller',
    i: 'jag',
    take: 'tar',
  }),
};

const elision = /(?<![\p{L}\p{N}])(l|d|s|dell|all|nell|sull|j|qu)['’](?=\p{L})/giu;

const cjkOrdinals = toEnglish({
  first: '1 １ 一',
  second: '2 ２ 二',
  third: '3 ３ 三',
  fourth: '4 ４ 四',
  fifth: '5 ５ 五',
});

/** How a language without blanks between its words names a position. */
interface PositionPatterns {
  /** Captures the numeral. A digit of a longer number is no position. */
  ordinal: RegExp;
  named: Record<'first' | 'last' | 'middle', RegExp>;
  particles: RegExp;
}

const positionPatterns: Partial<Record<Language, PositionPatterns>> = {
  ja: {
    ordinal: /(?<![\d０-９十])([1-5１-５一二三四五])\s*(?:番目|番|つ目)/g,
    named: { first: /最初/g, last: /最後/g, middle: /真ん中/g },
    particles:
      /お願いします|おねがいします|お願い|ください|下さい|にします|します|です|がいい|のやつ|のもの|のほう|の方|の|で|を|に|は|が/g,
  },
  zh: {
    ordinal: /第\s*([1-5一二三四五])(?![\d十])\s*[个個项項条條号號种種位]?/g,
    named: { first: /最先/g, last: /最后一个|最後一個|最后|最後/g, middle: /中间|中間/g },
    particles: /那个|那個|这个|這個|我选|我選|就是|就|选|選|要|请|請|吧|的|好/g,
  },
};

function foldPositions(text: string, { ordinal, named, particles }: PositionPatterns): string {
  let folded = text.replace(ordinal, (_, numeral: string) => ` ${cjkOrdinals.get(numeral)} `);
  for (const [english, pattern] of Object.entries(named)) folded = folded.replace(pattern, ` ${english} `);
  // Without a position the text may be a label, and its particles are part of it.
  return folded === text ? text : folded.replace(particles, ' ');
}

/** Replaces a language's words for positions, yes, no and politeness by the English ones that the matcher knows. */
export function foldAnswerLanguage(text: string, language: Language = 'en'): string {
  const patterns = positionPatterns[language];
  if (patterns) return foldPositions(text, patterns);
  const words = answerWordMaps[language];
  if (!words) return text;
  return text.replace(elision, '$1 ').replace(/[\p{L}\p{N}]+/gu, (word) => words.get(word.toLowerCase()) ?? word);
}

/** Folds a label like the heard text, so that the two still compare. Japanese and Chinese labels stay as they are. */
export const foldLabelLanguage = (label: string, language: Language): string =>
  positionPatterns[language] ? label : foldAnswerLanguage(label, language);
