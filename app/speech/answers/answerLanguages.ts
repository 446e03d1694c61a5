import type { Language } from '~/i18n/languages';
import { spokenCommand } from '~/speech/heard/spokenCommands';
import { plainText } from './wholePhrase';

/** French and Swedish have one word for "a" and "one". Which it is depends on what stands around it. */
const articleOrOne = 'a/1';

/**
 * Turns "English word → its translations" around, for looking up a heard word. Translations stand without accents, and
 * `numbers` lists those of one, two, three … in their order.
 */
const toEnglish = (numbers: string, translations: Record<string, string>): ReadonlyMap<string, string> =>
  new Map([
    ...numbers.split(' ').map((word, at) => [word, String(at + 1)] as const),
    ...Object.entries(translations).flatMap(([english, words]) =>
      words.split(' ').map((word) => [word, english] as const),
    ),
  ]);

const answerWordMaps: Partial<Record<Language, ReadonlyMap<string, string>>> = {
  es: toEnglish('uno dos tres cuatro cinco seis siete ocho nueve diez', {
    first: 'primero primera primer',
    second: 'segundo segunda',
    third: 'tercero tercera tercer',
    fourth: 'cuarto cuarta',
    fifth: 'quinto quinta',
    last: 'ultimo ultima',
    middle: 'medio',
    number: 'numero',
    option: 'opcion alternativa',
    answer: 'respuesta',
    the: 'el la lo',
    this: 'los las',
    a: 'un una',
    thanks: 'gracias',
    yes: 'si',
    sure: 'claro vale',
    no: 'no',
    all: 'todos todas todo',
    both: 'ambos ambas',
    and: 'y',
    of: 'de del',
    in: 'en',
    with: 'con por',
    want: 'quiero quisiera prefiero',
    take: 'elijo elige escojo escoge tomo toma cojo coge quedo dame pon',
    go: 'vamos',
    think: 'creo',
    that: 'que esa ese',
    best: 'mejor',
    well: 'pues entonces bueno',
  }),
  fr: toEnglish('un deux trois quatre cinq six sept huit neuf dix', {
    [articleOrOne]: 'un une',
    first: 'premier premiere',
    second: 'deuxieme second seconde',
    third: 'troisieme',
    fourth: 'quatrieme',
    fifth: 'cinquieme',
    last: 'dernier derniere',
    middle: 'milieu',
    number: 'numero',
    option: 'option proposition',
    choice: 'choix',
    answer: 'reponse',
    the: 'le la l',
    this: 'les',
    thanks: 'merci',
    yes: 'oui ouais',
    no: 'non',
    all: 'tous toutes tout',
    and: 'et',
    of: 'de du',
    on: 'sur',
    with: 'avec pour',
    it: 'il c',
    is: 'est',
    you: 'vous tu',
    i: 'je j',
    we: 'on nous',
    want: 'veux voudrais prefere',
    take: 'prends prend prenons prenez prendre choisis choisissons mets mettez part partons',
    go: 'va vais allons',
    that: 'celui celle',
    well: 'alors bon plutot',
    // In English it joins two choices, while "plus maintenant" is "not any more".
    more: 'plus',
  }),
  de: toEnglish('eins zwei drei vier funf sechs sieben acht neun zehn', {
    2: 'zwo',
    first: 'erste erster erstes ersten',
    second: 'zweite zweiter zweites zweiten',
    third: 'dritte dritter drittes dritten',
    fourth: 'vierte vierter viertes vierten',
    fifth: 'funfte funfter funftes funften',
    last: 'letzte letzter letztes letzten',
    middle: 'mittlere mittleren',
    number: 'nummer',
    option: 'option variante moglichkeit alternative',
    answer: 'antwort',
    the: 'der die das den dem',
    a: 'ein eine einen',
    at: 'um',
    from: 'ab',
    please: 'bitte gern gerne',
    thanks: 'danke',
    yes: 'ja jawohl',
    sure: 'klar',
    no: 'nein',
    all: 'alle alles',
    both: 'beide beides beiden',
    and: 'und',
    with: 'mit',
    i: 'ich',
    we: 'wir',
    want: 'mochte hatte will wurde lieber',
    take: 'nehme nimm nehmen wahle wahlen',
    do: 'mach machen',
    say: 'sagen',
    well: 'dann',
  }),
  it: toEnglish('uno due tre quattro cinque sei sette otto nove dieci', {
    first: 'primo prima',
    second: 'secondo seconda',
    third: 'terzo terza',
    fourth: 'quarto quarta',
    fifth: 'quinto quinta',
    last: 'ultimo ultima',
    middle: 'centrale mezzo',
    number: 'numero',
    option: 'opzione alternativa',
    choice: 'scelta',
    answer: 'risposta',
    the: 'il lo la l',
    this: 'i gli le',
    a: 'un una',
    thanks: 'grazie',
    yes: 'si',
    sure: 'certo',
    no: 'no',
    all: 'tutti tutte tutto',
    both: 'entrambi entrambe',
    and: 'e',
    of: 'di',
    with: 'con per',
    want: 'vorrei voglio preferisco',
    take: 'prendo prendi prendiamo scelgo scegli scegliamo',
    do: 'facciamo mettiamo',
    go: 'va andiamo',
    good: 'bene',
    say: 'direi',
    that: 'quella quello',
    well: 'allora',
  }),
  sv: toEnglish('ett tva tre fyra fem sex sju atta nio tio', {
    [articleOrOne]: 'en ett',
    first: 'forsta ettan',
    second: 'andra tvaan',
    third: 'tredje trean',
    fourth: 'fjarde fyran',
    fifth: 'femte femman',
    last: 'sista',
    middle: 'mittersta mellersta mitten',
    number: 'nummer',
    option: 'alternativ alternativet',
    choice: 'val',
    answer: 'svar',
    the: 'den det',
    please: 'snalla garna',
    thanks: 'tack',
    yes: 'ja japp',
    sure: 'visst javisst',
    no: 'nej',
    all: 'alla allt',
    both: 'bada bagge',
    and: 'och',
    in: 'i',
    with: 'med',
    i: 'jag',
    we: 'vi',
    want: 'vill ha',
    take: 'tar ta valjer valj kor',
    on: 'pa',
    is: 'blir',
    well: 'da',
  }),
};

/** What several words mean together. */
const answerPhrases: [RegExp, string][] = [
  [/(?<!\p{L})(?:por favor|per (?:favore|piacere)|s['’]il (?:vous|te) pla[iî]t)(?!\p{L})/giu, 'please'],
  [
    /(?<!\p{L})(?:muchas gracias|merci b(?:eaucoup|ien)|grazie mille|vielen dank|danke s(?:chön|ehr)|tack så mycket)(?!\p{L})/giu,
    'thanks',
  ],
  [/(?<!\p{L})tutt[ei] e(?= )/giu, 'all'],
  [
    /(?<!\p{L})(?:otra vez|de nuevo|encore(?: une fois)?|à nouveau|noch ?mals?|noch einmal|ancora|di nuovo|igen|en gång till)(?!\p{L})/giu,
    'again',
  ],
  [
    /(?<!\p{L})(?:va bene|alles (?:klar|gut)|todo (?:bien|claro)|tout va bien|tutto (?:bene|chiaro)|allt (?:klart|bra))(?!\p{L})/giu,
    'okay',
  ],
  [/(?<!\p{L})(?:lass(?:t|en)? (?:uns|wir)|låt oss)(?!\p{L})/giu, "let's"],
  [
    /(?<!\p{L})(?:(?:klingt|ist) gut|(?:me )?(?:suena|parece|est[aá]) bien|(?:ça )?me va|c['’]est (?:bien|bon)|(?:låter|blir) bra)(?!\p{L})/giu,
    'sounds good',
  ],
];

const elision = /(?<![\p{L}\p{N}])(l|d|s|c|n|dell|all|nell|sull|j|qu)['’](?=\p{L})/giu;
/** "2ème", "1er", "2.ª", "2:a", and the German "die 2." */
const writtenOrdinal =
  /(?<![\p{L}\p{N}])(?:(\d+)(?:\.?[ªº°]|:[ae]n?|er|[eè]?re|e|[eè]me)(?![\p{L}\p{N}])|(?<=(?:die|der|das|den) )(\d+)\.)/giu;
/** An article has a word after it, and none for option or number before it. */
const article = new RegExp(
  String.raw`(?<!(?:option|number|choice|answer) )${articleOrOne}(?= (?!(?:and|or|please|thanks)(?!\p{L}))\p{L})`,
  'gu',
);

function foldWords(text: string, words: ReadonlyMap<string, string>): string {
  const phrased = answerPhrases.reduce((folded, [phrase, english]) => folded.replace(phrase, english), text);
  return (
    phrased
      .replace(writtenOrdinal, ' number $1$2 ')
      .replace(elision, '$1 ')
      .replace(/[\p{L}\p{N}]+/gu, (word) => words.get(plainText(word)) ?? word)
      // "Les deux" are both, and "les trois" all three, but "la deux" is the second.
      .replace(/\bthis 2\b/g, 'both')
      .replace(/\bthis (?=\d+\b)/g, 'all ')
      .replace(article, 'a')
      .replaceAll(articleOrOne, '1')
  );
}

const numerals = '一二三四五六七八九十';
/** Captures a numeral that is no part of a longer number. */
const numeral = String.raw`(?<![\d${numerals}])(10|[1-9${numerals}])(?![\d${numerals}百千])`;
const numeralValue = (written: string) => numerals.indexOf(written) + 1 || Number(written);

/** How positions are named in a language without blanks between its words. */
interface PositionPatterns {
  /** Each captures the numeral. */
  numbered: RegExp[];
  named: Record<'first' | 'last' | 'middle', RegExp>;
  and: RegExp;
  /** What stands around a position without changing it. */
  particles: RegExp;
}

const positionPatterns: Partial<Record<Language, PositionPatterns>> = {
  ja: {
    numbered: [
      new RegExp(String.raw`(?:選択肢|オプション|番号|ナンバー|回答|答え|返信)の?\s*${numeral}(?:番目|番)?`, 'g'),
      new RegExp(String.raw`${numeral}\s*(?:番目|番(?!最)|つ目|個目|号)`, 'g'),
    ],
    named: { first: /(?:一番)?最初/g, last: /(?:一番)?最後/g, middle: /真ん中/g },
    and: /と|、/g,
    particles:
      /お願いします|おねがいします|お願い|ください|下さい|ありがとう(?:ございます)?|選びます|選んで|選択します|にします|にしよう|にして|します|です|でいい|がいい|と思います|選択肢|オプション|のやつ|のもの|のほう|の方|じゃあ|私は|僕は|はい|の|で|を|に|が/g,
  },
  zh: {
    numbered: [
      new RegExp(String.raw`(?:选项|選項|选择|選擇|编号|編號|答案|回复|回覆)第?\s*${numeral}[号號]?`, 'g'),
      new RegExp(String.raw`第\s*${numeral}\s*[个個项項条條号號种種位]?`, 'g'),
      new RegExp(String.raw`${numeral}\s*[号號]`, 'g'),
    ],
    named: { first: /最先|头一个|頭一個/g, last: /最后一个|最後一個|最后|最後/g, middle: /中间|中間/g },
    and: /和|跟|还有|還有|、/g,
    particles:
      /选项|選項|选择|選擇|那个|那個|这个|這個|谢谢你?|謝謝你?|麻烦你?|麻煩你?|我|那|还是|還是|就是|就|选|選|要|用|请|請|吧|的|了|好|对|對|嗯/g,
  },
};

function foldPositions(heard: string, { numbered, named, and, particles }: PositionPatterns): string {
  const text = heard.normalize('NFKC');
  const answer = spokenCommand(text, 'yes', 'no');
  if (answer) return answer;
  let folded = text;
  for (const pattern of numbered) folded = folded.replace(pattern, (_, n: string) => ` number ${numeralValue(n)} `);
  for (const [english, pattern] of Object.entries(named)) folded = folded.replace(pattern, ` ${english} `);
  const plain = folded.replace(particles, ' ').replace(and, ' and ');
  if (folded !== text) return plain;
  // A numeral by itself is a position, too. Anything else may be a label, and its particles are part of it.
  const words = plain.match(/[\p{L}\p{N}]+/gu) ?? [];
  const alone = new RegExp(`^(?:and|${numeral})$`);
  const isNumeral = words.length > 0 && words.every((word) => alone.test(word));
  return isNumeral ? words.map((word) => numeralValue(word) || word).join(' ') : text;
}

/** Replaces a language's words for positions, yes, no and politeness by the English ones that the matcher knows. */
export function foldAnswerLanguage(text: string, language: Language = 'en'): string {
  const patterns = positionPatterns[language];
  if (patterns) return foldPositions(text, patterns);
  const words = answerWordMaps[language];
  return words ? foldWords(text, words) : text;
}

/** Folds a label like the heard text, so that the two still compare. In Japanese and Chinese, only its yes or no. */
export const foldLabelLanguage = (label: string, language: Language): string =>
  positionPatterns[language]
    ? label.normalize('NFKC').replace(/^\p{L}+/u, (word) => spokenCommand(word, 'yes', 'no') ?? word)
    : foldAnswerLanguage(label, language);
