/** Remembers which threads the user has swiped on from, so that a swipe back leads through them again. */
export function createThreadSwipes() {
  const left: string[] = [];
  return {
    /** The thread that a swipe leads to; nothing where it leads nowhere. */
    target(next: boolean, open: string, newest: string | undefined): string | undefined {
      if (next) {
        if (!newest || newest === open) return undefined;
        if (open) left.push(open);
        return newest;
      }
      while (left.length) {
        const last = left.pop();
        if (last !== open) return last;
      }
      return undefined;
    },
  };
}
