import type { Reaction } from '~/core/thread/messageTypes';

/**
 * A message's reactions with the user's newest choice, which the server may not have confirmed yet. An empty choice
 * removes the user's reaction.
 */
export function mergeMyReaction(reactions: Reaction[], choice?: string): Reaction[] {
  if (choice === undefined) return reactions;
  const merged = reactions
    .map((reaction) => {
      const mine = reaction.key === choice;
      return { ...reaction, mine, count: reaction.count - Number(Boolean(reaction.mine)) + Number(mine) };
    })
    .filter(({ count }) => count > 0);
  const isNew = choice !== '' && !merged.some(({ mine }) => mine);
  return isNew ? [...merged, { key: choice, count: 1, mine: true, by: [] }] : merged;
}

/** The emoji that the user reacted with; empty when there is none. */
export const myReactionKey = (reactions: Reaction[]): string => reactions.find(({ mine }) => mine)?.key ?? '';
