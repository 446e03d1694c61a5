/** Remembers the threads that the user swiped away from, so that swiping back revisits them. */
export function createThreadSwipes() {
  const left: string[] = [];
  return {
    /** The thread that a swipe leads to, if any. */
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
