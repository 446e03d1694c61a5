/** How far a work has come; without a percentage, only that it goes on. */
export const ProgressBar = ({ percent, label }: { percent?: number; label: string }) => (
  <span
    className={percent === undefined ? 'progress-bar unknown' : 'progress-bar'}
    role="progressbar"
    aria-label={label}
    aria-valuenow={percent}
  >
    {percent !== undefined && <span style={{ width: `${percent}%` }} />}
  </span>
);
