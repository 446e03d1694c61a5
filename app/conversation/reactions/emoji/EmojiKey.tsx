import { classNames } from '~/lib/dom/classNames';

/** The user's reaction to the message, and how to change it. An empty key removes it. */
export interface EmojiChoice {
  mine: string;
  onChoose: (key: string) => void;
}

/** Reacts with an emoji, or removes the reaction when it is the user's already. */
export function EmojiKey({ emoji, className, mine, onChoose }: EmojiChoice & { emoji: string; className: string }) {
  const chosen = emoji === mine;
  return (
    <button
      type="button"
      className={classNames(className, chosen && 'on')}
      aria-pressed={chosen}
      onClick={() => onChoose(chosen ? '' : emoji)}
    >
      {emoji}
    </button>
  );
}
