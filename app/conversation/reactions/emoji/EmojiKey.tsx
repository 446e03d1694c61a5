import { isSameEmoji } from '~/conversation/reactions/myReaction';
import { classNames } from '~/lib/dom/classNames';

/** The user's reaction to the message, and how to change it. Choosing the same again removes it. */
export interface EmojiChoice {
  mine: string;
  onChoose: (emoji: string) => void;
}

export function EmojiKey({ emoji, className, mine, onChoose }: EmojiChoice & { emoji: string; className: string }) {
  const chosen = isSameEmoji(emoji, mine);
  return (
    <button
      type="button"
      className={classNames(className, chosen && 'on')}
      aria-pressed={chosen}
      onClick={() => onChoose(emoji)}
    >
      {emoji}
    </button>
  );
}
