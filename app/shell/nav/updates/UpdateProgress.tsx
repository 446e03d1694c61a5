import { ProgressBar } from '~/shell/ui/ProgressBar';

/** A download in words, and how far it has come (0 to 1) where that is known. */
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
