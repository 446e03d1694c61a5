const never = Number.NEGATIVE_INFINITY;

/** Times that several rules of the bars go by, on the page's monotonic clock in ms. */
export const moments = {
  /** When the user last did something that scrolls. */
  scrollInput: never,
  /** When the rules last folded, unfolded or raised the bars. */
  barsChange: never,
};

const inputLastsMs = 600;
const layoutSettlesMs = 350;

/** Whether a scroll at this time is the user's own, and not the page's or a long momentum. */
export const isUserScroll = (now: number) => now - moments.scrollInput <= inputLastsMs;
/** Whether the page is still taking the form that the last change of the bars gives it. */
export const isSettling = (now: number) => now - moments.barsChange <= layoutSettlesMs;

export const forgetScrollInput = () => {
  moments.scrollInput = never;
};
