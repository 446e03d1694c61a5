import { ProgressBar } from '~/shell/ui/progress/ProgressBar';

/** A download's label and its progress (0 to 1), if known. */
export const UpdateProgress = ({ words, progress }: { words: string; progress?: number }) => (
  <>
    <span>
      {words}
      {progress !== undefined && (
        <span className="nav-update-pct" data-testid="nav-update-pct">
          {` ${Math.round(progress * 100)}%`}
        </span>
      )}
    </span>
    <ProgressBar percent={progress === undefined ? undefined : progress * 100} />
  </>
);
