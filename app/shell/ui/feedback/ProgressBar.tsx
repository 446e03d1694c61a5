interface ProgressBarProps {
  /** Without it the bar only says that the work goes on. */
  percent?: number;
  /** What the bar is called by a screen reader; left out where the words beside it say as much. */
  label?: string;
  className?: string;
}

/** How far a work has come. */
export function ProgressBar({ percent = Number.NaN, label, className = '' }: ProgressBarProps) {
  const known = Number.isFinite(percent);
  const named = { role: 'progressbar', 'aria-label': label, 'aria-valuenow': known ? Math.round(percent) : undefined };
  return (
    <span
      className={['progress-bar', !known && 'unknown', className].filter(Boolean).join(' ')}
      data-testid="progress-bar"
      {...(label ? named : { 'aria-hidden': true })}
    >
      <span style={known ? { width: `${Math.max(2, Math.min(100, percent))}%` } : undefined} />
    </span>
  );
}
