import { isSameEmoji, mergeMyReaction, myReactionKey } from '~/conversation/reactions/myReaction';
import type { ServerMessage } from '~/core/model/messageTypes';
import { sameJson } from '~/lib/data/records';
import { createStore, type ReadableStore } from '~/lib/store';

interface Choice {
  id: string;
  /** Empty for a reaction that was removed. */
  key: string;
}

/** What the user has chosen here, shown until the thread has it or the server refuses. */
export class MyReactions {
  /** The id of the message whose reaction sheet is open. */
  readonly sheet = createStore<string | null>(null);
  /** The newest choice for each message, by its id. */
  readonly shown = createStore<ReadonlyMap<string, Choice>>(new Map());

  constructor(private readonly thread: ReadableStore<{ messages: ServerMessage[] }>) {}

  /** Which reaction to a message is the user's, and how many have reacted like this choice. */
  private stateOf({ id, key }: Choice) {
    const message = this.thread.get().messages.findLast((one) => one.id === id);
    const reactions = mergeMyReaction(message?.reactions ?? []);
    return { mine: myReactionKey(reactions), count: reactions.find((one) => isSameEmoji(one.key, key))?.count };
  }

  /** Calls back once the thread has what became of a reaction that the server has accepted. */
  private whenThreadHas(choice: Choice, done: () => void): void {
    const accepted = this.stateOf(choice);
    if (isSameEmoji(accepted.mine, choice.key)) {
      done();
      return;
    }
    const unsubscribe = this.thread.subscribe(() => {
      if (sameJson(this.stateOf(choice), accepted)) return;
      unsubscribe();
      done();
    });
  }

  show(id: string, key: string) {
    const choice = { id, key };
    this.shown.set((all) => new Map(all).set(id, choice));
    const drop = () => this.shown.set((all) => new Map([...all].filter(([, other]) => other !== choice)));
    return { refused: drop, accepted: () => this.whenThreadHas(choice, drop) };
  }
}
