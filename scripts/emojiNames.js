// Generates the search table of the emoji picker from Unicode's character names:
//   node scripts/emojiNames.js <path of UnicodeData.txt>
import { readFileSync, writeFileSync } from 'node:fs';

const output = new URL('../app/conversation/reactions/emojiNames.ts', import.meta.url);

/** In the table's order: the pictographs, then the older symbols and the words in squares. */
const ranges = [
  [0x1f300, 0x1faf8],
  [0x2600, 0x2b55],
  [0x231a, 0x23f3],
  [0x203c, 0x21aa],
  [0x1f18e, 0x1f19a],
];

/** What people type to find an emoji, where its Unicode name does not have the word. */
const everydayWords = {
  '👍': 'yes like ok good agree',
  '👎': 'no dislike bad',
  '👏': 'applause bravo',
  '🙏': 'please thanks pray',
  '🙌': 'hooray praise',
  '🤝': 'deal agree',
  '👋': 'hello hi bye wave',
  '👀': 'look watching',
  '💪': 'strong muscle',
  '🤞': 'luck hope',
  '❤': 'red love',
  '😍': 'love',
  '🥰': 'love',
  '💕': 'love',
  '😘': 'love',
  '😀': 'happy smile',
  '😊': 'happy smile blush',
  '🙂': 'smile',
  '😂': 'laugh lol funny',
  '🤣': 'lol funny',
  '😅': 'phew relief',
  '😮': 'wow surprised',
  '🤯': 'mind blown wow',
  '😢': 'sad tear',
  '😭': 'sad sob',
  '😡': 'angry mad',
  '😎': 'cool',
  '🤔': 'hmm',
  '🤦': 'facepalm',
  '🥳': 'celebrate birthday',
  '🎉': 'celebrate congratulations tada',
  '🔥': 'hot flame',
  '💯': 'perfect',
  '💡': 'idea',
  '💩': 'poop',
  '🚀': 'ship launch',
  '✅': 'done yes tick ok',
  '❌': 'no wrong',
  '☕': 'coffee tea',
  '🥂': 'cheers toast',
  '🍻': 'cheers',
  '🚗': 'car drive',
  '🚲': 'bike',
  '🎁': 'gift',
  '💻': 'laptop',
  '⚡': 'lightning',
  '⚽': 'football',
  '✈': 'plane flight',
  '😃': 'happy smile',
  '😄': 'happy laugh',
  '😁': 'happy teeth',
  '😆': 'laugh haha',
  '😉': 'joke',
  '😇': 'angel innocent',
  '😋': 'yum tasty',
  '😜': 'silly joke',
  '🤪': 'silly crazy zany',
  '🤭': 'oops giggle',
  '🤨': 'doubt suspicious',
  '😶': 'speechless silent quiet',
  '🙄': 'eyeroll whatever',
  '😏': 'smug',
  '😒': 'unimpressed meh',
  '😬': 'awkward eek',
  '😯': 'surprised',
  '😲': 'shocked surprised',
  '😳': 'embarrassed blush',
  '🥺': 'please puppy beg',
  '😤': 'proud steam',
  '😱': 'shocked scared omg',
  '😨': 'scared afraid',
  '😰': 'anxious nervous worried',
  '😓': 'tired',
  '😴': 'asleep tired zzz',
  '🥱': 'tired bored',
  '😷': 'sick ill',
  '🤒': 'sick ill fever',
  '🤕': 'hurt injured',
  '🤢': 'sick gross',
  '🤮': 'sick puke',
  '🥵': 'hot',
  '🥶': 'cold frozen',
  '🤓': 'geek glasses',
  '🧐': 'curious',
  '😈': 'devil evil',
  '💀': 'dead death',
  '👻': 'halloween boo',
  '👌': 'okay perfect',
  '✌': 'peace',
  '🤟': 'love',
  '🤘': 'rock metal',
  '🤙': 'shaka',
  '☝': 'one',
  '✋': 'stop high five',
  '🖐': 'stop five',
  '🤚': 'stop',
  '🫶': 'love',
  '🫡': 'salute',
  '🙈': 'shy',
  '🙊': 'oops secret',
  '👁': 'look',
  '🧠': 'smart mind',
  '👣': 'steps walk',
  '💥': 'boom bang explosion',
  '💦': 'water drops',
  '💨': 'wind fast',
  '✨': 'magic shiny',
  '⭐': 'favorite favourite',
  '🎊': 'party celebrate',
  '🎈': 'party',
  '🏆': 'win cup',
  '🥇': 'gold winner',
  '🐶': 'puppy',
  '🐱': 'kitten',
  '🐰': 'bunny',
  '🐝': 'bee',
  '🐢': 'tortoise slow',
  '🌸': 'flower',
  '🌹': 'flower',
  '🌻': 'flower',
  '🍀': 'luck',
  '🍁': 'autumn fall',
  '☀': 'sunny weather',
  '🌧': 'rainy weather',
  '❄': 'cold winter',
  '🌙': 'moon night',
  '🌶': 'chili chilli spicy',
  '🌽': 'corn',
  '🥐': 'breakfast',
  '🍳': 'egg breakfast',
  '🍔': 'burger',
  '🍟': 'chips',
  '🌭': 'hotdog',
  '🍜': 'noodles ramen soup',
  '🍝': 'pasta',
  '🍰': 'cake',
  '🍩': 'donut',
  '🍵': 'tea',
  '🍺': 'drink',
  '🍷': 'drink',
  '🍸': 'drink martini',
  '🎱': 'pool',
  '🎮': 'gaming controller',
  '🎲': 'dice',
  '🎬': 'movie film cinema',
  '🎤': 'sing karaoke mic',
  '🎧': 'music',
  '🎸': 'music',
  '🏠': 'home',
  '🏖': 'holiday vacation',
  '⛺': 'camping',
  '⛵': 'boat',
  '🚤': 'boat',
  '🛥': 'boat',
  '🚣': 'boat',
  '🌊': 'sea',
  '🚫': 'forbidden stop',
  '➕': 'add',
  '🔄': 'refresh reload sync',
  '🔁': 'repeat loop',
  '🔔': 'notification',
  '🔕': 'mute silent',
  '📌': 'pin',
  '📷': 'photo',
  '⌚': 'time',
  '🔒': 'locked secure private',
  '💸': 'spend',
  '📈': 'growth',
  '📅': 'date',
  '⏰': 'time',
  '⏳': 'wait time',
  '✏': 'edit write',
  '📝': 'note write',
  '📚': 'read library',
  '🔍': 'search find',
  '🔎': 'search find',
  '🛠': 'tools fix repair',
  '💤': 'tired zzz',
  '🆗': 'okay',
};

const isEmoji = (character) => /\p{Emoji}/u.test(character) && !/\p{Emoji_Component}/u.test(character);

function entry({ character, name }) {
  const words = `${name} ${everydayWords[character] ?? ''}`.toLowerCase().match(/[a-z]+/g);
  // Without the variation selector these show as plain text glyphs. Others go without, as keyboards write them.
  const needsSelector = !/\p{Emoji_Presentation}/u.test(character);
  return `${character}${needsSelector ? '\uFE0F' : ''} ${[...new Set(words)].join(' ')}`;
}

const characters = readFileSync(process.argv[2], 'utf8')
  .trim()
  .split('\n')
  .map((line) => line.split(';'))
  .map(([hex, name]) => ({ character: String.fromCodePoint(Number.parseInt(hex, 16)), name }))
  .filter(({ character }) => isEmoji(character));
const lines = ranges.flatMap(([first, last]) =>
  characters
    .filter(({ character }) => character.codePointAt(0) >= first && character.codePointAt(0) <= last)
    .map(entry),
);

writeFileSync(
  output,
  `// Generated by scripts/emojiNames.js from Unicode's character names. Do not edit.
import type { EmojiNames } from './emojiLists';

const table = \`${lines.join('\n')}\`;

/** Every emoji of one character, with the lower-case words that find it. */
export const EMOJI_NAMES: EmojiNames = table.split('\\n').map((line) => {
  const gap = line.indexOf(' ');
  return [line.slice(0, gap), line.slice(gap + 1)];
});
`,
);
console.log(`${lines.length} emojis`);
