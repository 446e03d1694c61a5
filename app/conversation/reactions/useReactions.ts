import { createContext, useState } from 'react';
import type { AnswerOperations, MessageRef } from '~/conversation/AnswerContext';
import type { TimelineItem } from '~/conversation/timeline/timeline';
import type { ReadableStore } from '~/lib/store';
import { myReactionKey } from './myReaction';

interface ReactionState {
  /** The id of the message whose reaction sheet is open. */
  reactingOn: string | null;
  /** The reactions chosen on this device, by message id; an empty text for one that was removed. */
  myReactions: Readonly<Record<string, string | undefined>>;
}

/** Apart from `AnswerContext`, so that opening the sheet does not re-render every row of a long thread. */
export const ReactionsContext = createContext<ReactionState>({ reactingOn: null, myReactions: {} });

const reactionsOf = (items: TimelineItem[], id: string) => {
  const item = items.findLast((one) => one.kind === 'message' && one.message.id === id);
  return item?.kind === 'message' ? (item.message.reactions ?? undefined) : undefined;
};

/** Resolves once the timeline has what became of a reaction that the server has accepted. */
function reactionShows(timeline: ReadableStore<TimelineItem[]>, id: string, key: string): Promise<void> {
  const accepted = reactionsOf(timeline.get(), id);
  if (myReactionKey(accepted ?? []) === key) return Promise.resolve();
  return new Promise((resolve) => {
    const unsubscribe = timeline.subscribe(() => {
      if (reactionsOf(timeline.get(), id) === accepted) return;
      unsubscribe();
      resolve();
    });
  });
}

/** Shows the user's reactions until the timeline has them, or the server refuses. */
export function useReactions(send: AnswerOperations['react'], timeline: ReadableStore<TimelineItem[]>) {
  const [reactingOn, setReactingOn] = useState<string | null>(null);
  // Oldest first. Dropping one uncovers the choice before it.
  const [choices, setChoices] = useState<(readonly [id: string, key: string])[]>([]);

  const react =
    send &&
    (async (message: MessageRef, key: string) => {
      const choice = [message.id, key] as const;
      const drop = () => setChoices((all) => all.filter((other) => other !== choice));
      // The server has replaced what was chosen before.
      const settle = () =>
        setChoices((all) => all.filter((other, at) => other[0] !== message.id || at > all.indexOf(choice)));
      setChoices((all) => [...all, choice]);
      const error = await send(message, key);
      if (error) drop();
      else void reactionShows(timeline, message.id, key).then(settle);
      return error;
    });
  const state: ReactionState = { reactingOn, myReactions: Object.fromEntries(choices) };
  return { state, react, setReactingOn };
}
