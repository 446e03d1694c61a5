/*
 * Draws the trail of buttons from all styles down to the chosen one; a tap hands the path of that
 * step to `onPath`. It keeps no state, so the trail changes only with `path`.
 */
import { ChevronRight } from 'lucide-react';
import { Fragment } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { revealOpened } from '~/lib/dom/layout';
import { stylePathText } from '~/media/practice/practiceItems';
import { Button } from '~/shell/ui/Button';
import './styles.css';

/** The way from all styles down to one; each step leads back up to it. */
export function StyleCrumbs({ path, onPath }: { path: string[]; onPath: (path: string[]) => void }) {
  const t = useTranslate();
  // `['a', 'b']` gives `[]`, `['a']` and `['a', 'b']`. The last is as long as `path`, which
  // disables its button.
  const steps = [[], ...path.map((_, at) => path.slice(0, at + 1))];
  return (
    <nav ref={revealOpened} className="style-crumbs" aria-label={t('media.practiceStyleCrumbs')}>
      {steps.map((step) => (
        <Fragment key={stylePathText(step)}>
          {step.length > 0 && <ChevronRight size="1em" aria-hidden />}
          <Button disabled={step.length === path.length} onClick={() => onPath(step)}>
            {step.at(-1) ?? t('media.practiceStyleAll')}
          </Button>
        </Fragment>
      ))}
    </nav>
  );
}
