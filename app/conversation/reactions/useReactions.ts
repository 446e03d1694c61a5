import { createContext, useState } from 'react';
import type { AnswerOperations, MessageRef } from '~/conversation/AnswerContext';

interface ReactionState {
  /** The id of the message whose reaction sheet is open. */
  reactingOn: string | null;
  /** The reactions chosen on this device, by message id; an empty text for one that was removed. */
  myReactions: Readonly<Record<string, string | undefined>>;
}

/** Apart from `AnswerContext`, so that opening the sheet does not re-render every row of a long thread. */
export const ReactionsContext = createContext<ReactionState>({ reactingOn: null, myReactions: {} });

/** Shows the user's reactions before the server has them, and takes them back when it refuses. */
export function useReactions(send: AnswerOperations['react']) {
  const [reactingOn, setReactingOn] = useState<string | null>(null);
  // Every choice that has not failed, oldest first. Dropping one uncovers the choice before it.
  const [choices, setChoices] = useState<(readonly [id: string, key: string])[]>([]);

  const react =
    send &&
    (async (message: MessageRef, key: string) => {
      const choice = [message.id, key] as const;
      setChoices((all) => [...all, choice]);
      const error = await send(message, key);
      if (error) setChoices((all) => all.filter((other) => other !== choice));
      return error;
    });
  const state: ReactionState = { reactingOn, myReactions: Object.fromEntries(choices) };
  return { state, react, setReactingOn };
}
