// The build renders these into index.html for the first paint: keep this file free of style and `~/` imports.
import { useId } from 'react';

/** The brand mark: a head that listens and speaks. Bare, it is the figure without its square. */
export function Mark({ size = 28, bare = false }: { size?: number; bare?: boolean }) {
  const clip = `mark-head-${useId().replace(/[^\w-]/g, '')}`;
  return (
    <svg
      className="mark"
      width={size}
      height={size}
      viewBox={bare ? '25.5 22.5 73 73' : '0 0 120 120'}
      aria-hidden="true"
      focusable="false"
    >
      {!bare && <rect width="120" height="120" rx="28" fill="#15201c" />}
      <g transform="translate(-36 -36) scale(1.6)" fill="none" strokeLinecap="round" strokeLinejoin="round">
        <clipPath id={clip}>
          <circle cx="55" cy="59.5" r="15.2" />
        </clipPath>
        <circle cx="55" cy="59.5" r="15.2" fill="#7fd1ae" />
        <g clipPath={`url(#${clip})`}>
          <path d="M43 60c0-10 6-16.5 17-19" stroke="#2e5a48" strokeWidth="6.2" />
          <path d="M43 60c0-10 6-16.5 17-19" stroke="#578e77" strokeWidth="3.2" />
        </g>
        <path d="M59 64.6c2.3 2 5.5 1.7 7.3-.8" stroke="#578e77" strokeWidth="2.6" />
        <rect x="39.4" y="53" width="7.4" height="13" rx="3.7" fill="#578e77" stroke="#2e5a48" strokeWidth="1.7" />
        <circle cx="74.1" cy="60.5" r="2" fill="#7fd1ae" />
        <path d="m75.8 50.8 6 9.7-6 9.7" stroke="#7fd1ae" strokeWidth="4.2" />
      </g>
    </svg>
  );
}

/** The product's name; inside an element of class `wordmark` its middle takes the accent colour. */
export const Wordmark = () => (
  <span className="name" translate="no">
    Mi<span className="vor">vor</span>a
  </span>
);

/** What the page shows from the first paint until the app has started. */
export const BootScreen = () => (
  <div className="boot">
    <span className="wordmark">
      <Mark size={144} bare />
      <Wordmark />
    </span>
  </div>
);
