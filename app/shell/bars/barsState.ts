/** Why the bars are hidden, and how much of the bottom ones the user has pulled up again. */
export interface BarsState {
  /** Full screen is locked on: the bars return only when the user leaves it. */
  pinned: boolean;
  /** Full screen is locked out: scrolling never hides the bars. */
  lockedOut: boolean;
  /** The bars are folded until the next scroll up or tap. */
  hiddenByScroll: boolean;
  /** Folded by scrolling, which also hides the composer and the player; they can be pulled up one at a time. */
  tuckable: boolean;
  /** The open thread has a question that needs the space. */
  questionUp: boolean;
  /** 1 with the composer raised, 2 with the player as well. */
  raised: number;
  /** The bars never hide in a bubble. */
  inBubble: boolean;
}

export const highestRaise = 2;

export const isHidden = ({ inBubble, pinned, hiddenByScroll, questionUp }: BarsState) =>
  !inBubble && (pinned || hiddenByScroll || questionUp);

const isTucked = ({ inBubble, pinned, hiddenByScroll, tuckable, questionUp }: BarsState) =>
  !inBubble && hiddenByScroll && tuckable && !pinned && !questionUp;

export const canRaise = (state: BarsState) => isTucked(state) && state.raised < highestRaise;

/** Resets `tuckable` and `raised` once the bars are unfolded. */
export const settle = (state: BarsState): BarsState =>
  state.hiddenByScroll ? state : { ...state, tuckable: false, raised: 0 };

/** The root element's classes for a state; the pages' styles depend on them. */
export function rootClasses(state: BarsState): Record<string, boolean> {
  const tucked = isTucked(state);
  return {
    'bars-hidden': isHidden(state),
    'bars-tucked': tucked && state.raised === 0,
    'box-raised': tucked && state.raised > 0,
    'player-raised': tucked && state.raised === highestRaise,
    'question-up': !state.inBubble && state.questionUp,
  };
}
