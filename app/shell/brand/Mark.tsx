// The build draws these into the page for the first paint: keep this folder free of style and `~/` imports.
import { useId } from 'react';

/** The brand mark: a talking head and the sound it makes. Bare, it is the figure without its square. */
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
          <circle cx="56" cy="60" r="17" />
        </clipPath>
        <circle cx="56" cy="60" r="17" fill="#7fd1ae" />
        <g clipPath={`url(#${clip})`}>
          <path d="M39 50c7 1 13-2 17-8" stroke="#2e5a48" strokeWidth="9" />
          <path d="M39 50c7 1 13-2 17-8" stroke="#578e77" strokeWidth="4" />
        </g>
        <path d="M59 67c3 1.4 6.4 .8 8.6-1.7" stroke="#578e77" strokeWidth="2.6" />
        <rect x="39.5" y="53" width="6.5" height="14" rx="3.25" fill="#578e77" stroke="#2e5a48" strokeWidth="1.8" />
        <circle cx="76.5" cy="64.5" r="1.9" fill="#7fd1ae" />
        <path d="M79 50.5 86 60l-7 9.5" stroke="#7fd1ae" strokeWidth="4.6" />
      </g>
    </svg>
  );
}
