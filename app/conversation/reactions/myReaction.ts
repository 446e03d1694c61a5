import type { Reaction } from '~/core/model/messageTypes';

/** The same emoji may come with a variation selector or without, depending on the keyboard or chat network. */
const bareEmoji = (emoji: string) => emoji.replaceAll('\uFE0F', '');

export const isSameEmoji = (one: string, other: string) => bareEmoji(one) === bareEmoji(other);

/** Counts reactions of the same emoji together. */
function joinSame(reactions: Reaction[]): Reaction[] {
  const joined = new Map<string, Reaction>();
  for (const reaction of reactions) {
    const emoji = bareEmoji(reaction.key);
    const same = joined.get(emoji);
    const { count, mine, by } = reaction;
    joined.set(
      emoji,
      same ? { ...same, count: same.count + count, mine: same.mine || mine, by: [...same.by, ...by] } : reaction,
    );
  }
  return [...joined.values()];
}

/**
 * A message's reactions with the user's newest choice, which the server may not have confirmed yet. An empty choice
 * removes the user's reaction.
 */
export function mergeMyReaction(reactions: Reaction[], choice?: string): Reaction[] {
  const joined = joinSame(reactions);
  if (choice === undefined) return joined;
  const merged = joined
    .map((reaction) => {
      const mine = isSameEmoji(reaction.key, choice);
      return { ...reaction, mine, count: reaction.count - Number(Boolean(reaction.mine)) + Number(mine) };
    })
    .filter(({ count }) => count > 0);
  const isNew = choice !== '' && !merged.some(({ mine }) => mine);
  return isNew ? [...merged, { key: choice, count: 1, mine: true, by: [] }] : merged;
}

/** The emoji that the user reacted with; empty when there is none. */
export const myReactionKey = (reactions: Reaction[]): string => reactions.find(({ mine }) => mine)?.key ?? '';
