/** A phone, crossed out. */
export const ScreenOffIcon = () => (
  <svg
    viewBox="0 0 24 24"
    width="1.25em"
    height="1.25em"
    fill="none"
    stroke="currentColor"
    strokeWidth="2"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <rect x="7" y="2.5" width="10" height="19" rx="2" />
    <path d="M3.5 20 20.5 4" />
  </svg>
);
