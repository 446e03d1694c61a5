import { createStore } from '~/lib/store';

interface WaitingTip {
  id: string;
  urgent: boolean;
}

export const waiting = createStore<readonly WaitingTip[]>([]);

/** The one tip that shows. The newest is chosen, since it is about what the user has just done. */
export const nextOf = (tips: readonly WaitingTip[]) => (tips.findLast(({ urgent }) => urgent) ?? tips.at(-1))?.id;

export const join = (id: string, urgent = false) => waiting.set((tips) => [...tips, { id, urgent }]);
export const leave = (id?: string) => waiting.set((tips) => tips.filter((tip) => tip.id !== id));
