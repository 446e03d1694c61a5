const never = Number.NEGATIVE_INFINITY;

/** Timestamps shared by the bars' rules, from `performance.now()`. */
export const moments = {
  /** When the user last did something that scrolls. */
  scrollInput: never,
  /** When the bars last folded, unfolded or were raised. */
  barsChange: never,
};

const inputLastsMs = 600;
const layoutSettlesMs = 350;

/** Whether a scroll at this time comes from user input, rather than from code or long momentum. */
export const isUserScroll = (now: number) => now - moments.scrollInput <= inputLastsMs;
/** Whether the layout may still be adjusting to the last change of the bars. */
export const isSettling = (now: number) => now - moments.barsChange <= layoutSettlesMs;

export const forgetScrollInput = () => {
  moments.scrollInput = never;
};
