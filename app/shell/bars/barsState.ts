/** Why the bars around a page's content are away, and how far the user has raised the lowest of them again. */
export interface BarsState {
  /** Full screen is locked on: only the user's leaving it brings the bars back. */
  pinned: boolean;
  /** Full screen is locked out: scrolling never hides the bars. */
  lockedOut: boolean;
  /** They are folded away for now. */
  hiddenByScroll: boolean;
  /** A scroll folded them, so the composer and the player are away too, and can be raised one by one. */
  tuckable: boolean;
  /** An open question of the thread on screen takes their room. */
  questionUp: boolean;
  /** 1 with the composer raised, 2 with the player as well. */
  raised: number;
  /** A bubble has no room to win: there the bars stay. */
  inBubble: boolean;
}

export const highestRaise = 2;

export const isHidden = ({ inBubble, pinned, hiddenByScroll, questionUp }: BarsState) =>
  !inBubble && (pinned || hiddenByScroll || questionUp);

const isTucked = ({ inBubble, pinned, hiddenByScroll, tuckable, questionUp }: BarsState) =>
  !inBubble && hiddenByScroll && tuckable && !pinned && !questionUp;

export const canRaise = (state: BarsState) => isTucked(state) && state.raised < highestRaise;

/** What is tucked away and raised ends with the fold that it belongs to. */
export const settle = (state: BarsState): BarsState =>
  state.hiddenByScroll ? state : { ...state, tuckable: false, raised: 0 };

/** The classes of the document's root by which every page's styles make room. */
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
