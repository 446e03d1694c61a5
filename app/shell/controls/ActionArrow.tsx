/** Marks a key that triggers an action: three speed lines and a chevron, in the text's colour. */
export const ActionArrow = () => (
  <svg className="action-arrow" viewBox="0 0 25 20" aria-hidden="true" focusable="false">
    <g fill="none" stroke="currentColor" strokeLinecap="round" strokeLinejoin="round">
      <path d="M3 5h8M1 10h10M3 15h8" strokeWidth="1.5" />
      <path d="m15 4 7 6-7 6" strokeWidth="3" />
    </g>
  </svg>
);
