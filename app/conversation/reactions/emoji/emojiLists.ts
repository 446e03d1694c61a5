/*
 * Supplies the emojis that the reaction sheet and picker offer, and keeps a stored list of those
 * used lately. rememberReaction rewrites that list with the newest at the front, and
 * recentReactions reads it back.
 */
import * as v from 'valibot';
import { isSameEmoji } from '~/conversation/reactions/myReaction';
import { list } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';

/** The first row of the reaction sheet. */
export const quickReactions = ['👍', '❤️', '😂', '😮', '😢', '🙏'];

/**
 * Splits at every single space, so a doubled, leading or trailing space in a row would add an
 * empty entry.
 */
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

/**
 * Applied on writing and again on reading, so a longer stored list is also cut.
 */
const maxRecent = 12;

const recent = storedStore('mivora.reactions.recent', list(v.string()), []);

/** The emojis last used on this device, newest first. */
export const recentReactions = (): string[] => recent.get().slice(0, maxRecent);

/**
 * An emoji used again moves to the front instead of appearing twice. Variation selectors are
 * ignored in the comparison and the new spelling is kept: 👍 ❤️ 😂 followed by 😂 becomes 😂 👍 ❤️.
 */
export function rememberReaction(emoji: string): void {
  recent.set((all) => [emoji, ...all.filter((other) => !isSameEmoji(other, emoji))].slice(0, maxRecent));
}
