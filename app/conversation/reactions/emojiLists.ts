import * as v from 'valibot';
import { list } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { isSameEmoji } from './myReaction';

/** The first row of the reaction sheet. */
export const quickReactions = ['👍', '❤️', '😂', '😮', '😢', '🙏'];

const emojis = (...rows: string[]) => rows.join(' ').split(' ');

/** The tabs of the picker. */
export const emojiGroups = [
  {
    id: 'faces',
    icon: '😀',
    emojis: emojis(
      '😀 😃 😄 😁 😆 😅 🤣 😂 🙂 😉 😊 😇 🥰 😍 🤩 😘 😋 😛 😜 🤪 🤗 🤭 🤔 🤨',
      '😐 😑 😶 🙄 😏 😒 😬 😮 😯 😲 😳 🥺 😢 😭 😤 😠 😡 🤯 😱 😨 😰 😓 🤤 😴',
      '🥱 😷 🤒 🤕 🤢 🤮 🥵 🥶 😵 🤠 🥳 😎 🤓 🧐 😈 💀 👻 🤡 💩',
    ),
  },
  {
    id: 'hands',
    icon: '👋',
    emojis: emojis(
      '👍 👎 👌 ✌️ 🤞 🤟 🤘 🤙 👈 👉 👆 👇 ☝️ ✋ 🖐️ 👋 🤚 👏 🙌 👐 🤲 🤝 🙏 💪',
      '🫶 🫡 🫠 🙈 🙉 🙊 👀 👁️ 🧠 🦵 👣',
    ),
  },
  {
    id: 'hearts',
    icon: '❤️',
    emojis: emojis(
      '❤️ 🧡 💛 💚 💙 💜 🖤 🤍 🤎 💔 ❣️ 💕 💞 💓 💗 💖 💘 💝 💯 💢 💥 💫 💦 💨',
      '🔥 ✨ ⭐ 🌟 ⚡ 🎉 🎊 🎈 🎁 🏆 🥇',
    ),
  },
  {
    id: 'nature',
    icon: '🐶',
    emojis: emojis(
      '🐶 🐱 🐭 🐹 🐰 🦊 🐻 🐼 🐨 🐯 🦁 🐮 🐷 🐸 🐵 🐔 🐧 🐦 🦆 🦉 🦋 🐝 🐢 🐍',
      '🐙 🐬 🐳 🦈 🌸 🌹 🌻 🌳 🌴 🌵 🍀 🍁 🌈 ☀️ ⛅ 🌧️ ❄️ 🌙',
    ),
  },
  {
    id: 'fun',
    icon: '🍕',
    emojis: emojis(
      '🍎 🍌 🍉 🍇 🍓 🍒 🥑 🌶️ 🌽 🥐 🍞 🧀 🍳 🥓 🍔 🍟 🍕 🌭 🌮 🍣 🍜 🍝 🍰 🎂',
      '🍫 🍩 🍪 ☕ 🍵 🍺 🍷 🥂 🍸 ⚽ 🏀 🏈 🎾 🏏 🎱 🎮 🎲 🎬 🎤 🎧 🎸 🚗 ✈️ 🚀',
      '🏠 🏖️ ⛺',
    ),
  },
  {
    id: 'symbols',
    icon: '✅',
    emojis: emojis(
      '✅ ❌ ❓ ❗ ‼️ ⚠️ 🚫 ⭕ ➕ ➖ ➡️ ⬅️ ⬆️ ⬇️ 🔄 🔁 🔔 🔕 📌 📎 📷 📱 💻 ⌚',
      '💡 🔑 🔒 💰 💸 📈 📉 📅 ⏰ ⏳ ✏️ 📝 📚 🔍 🛠️ 🧯 💤 🆗 🆕 🔝',
    ),
  },
] as const;

const maxRecent = 12;

const recent = storedStore('mivora.reactions.recent', list(v.string()), []);

/** The emojis last used on this device, newest first. */
export const recentReactions = (): string[] => recent.get().slice(0, maxRecent);

export function rememberReaction(emoji: string): void {
  recent.set((all) => [emoji, ...all.filter((other) => !isSameEmoji(other, emoji))].slice(0, maxRecent));
}

/** Pairs of an emoji and its lower-case names, separated by spaces. */
export type EmojiNames = [emoji: string, names: string][];

/** The emojis that have a name beginning with each word of the query. Those named after its first word come first. */
export function searchEmoji(table: EmojiNames, query: string, max = 63): string[] {
  const words = query.toLowerCase().match(/[\p{L}\p{N}]+/gu);
  if (!words) return [];
  const matches = table.filter(([, names]) => words.every((word) => ` ${names}`.includes(` ${word}`)));
  const best = matches.filter(([, names]) => names.startsWith(words[0]));
  return [...new Set([...best, ...matches])].slice(0, max).map(([emoji]) => emoji);
}

const pictograph = String.raw`\p{Extended_Pictographic}(?:\uFE0F|\p{Emoji_Modifier})?`;
const sequence = String.raw`${pictograph}(?:\u200D${pictograph})*`;
const flag = String.raw`\p{Regional_Indicator}{2}`;
const keycap = String.raw`[\d#*]\uFE0F?\u20E3`;
const anyEmoji = new RegExp([sequence, flag, keycap].join('|'), 'u');

/** The first emoji in a text, with its skin tone and whatever is joined to it; empty when there is none. */
export const firstEmoji = (text: string): string => anyEmoji.exec(text)?.[0] ?? '';
