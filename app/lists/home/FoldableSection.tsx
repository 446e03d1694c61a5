/*
 * Wraps a part of the home page in a titled section that folds and unfolds. The ids of the folded
 * sections sit in one stored list that all sections share: pressing a title rewrites that list,
 * and each section reads its own state back from it.
 */
import { ChevronDown } from 'lucide-react';
import type { ReactNode } from 'react';
import * as v from 'valibot';
import { list } from '~/lib/data/fields';
import { classNames } from '~/lib/dom/classNames';
import { storedStore, useStore } from '~/lib/store';

/**
 * Holds only the folded ids, so with the empty default a section starts open. Renaming a section's
 * id makes it forget that it was folded.
 */
const foldedSections = storedStore('mivora.home.folded', list(v.string()), []);

/**
 * Takes the id out before adding it again, so it can't be listed twice. Folding "start" in
 * ["start", "listening"] gives ["listening", "start"]; unfolding it gives ["listening"].
 */
const setSectionFolded = (id: string, folded: boolean) =>
  foldedSections.set((ids) => [...ids.filter((other) => other !== id), ...(folded ? [id] : [])]);

interface FoldKeyProps {
  title: string;
  /** Shown when above 0. */
  count?: number;
  open: boolean;
  /** The id of the element that it folds. */
  controls: string;
  onClick: () => void;
}

/** A title that folds away what stands under it. */
export const FoldKey = ({ title, count = 0, open, controls, onClick }: FoldKeyProps) => (
  <button type="button" className="dash-fold" aria-expanded={open} aria-controls={controls} onClick={onClick}>
    <ChevronDown aria-hidden />
    {title} {count > 0 && <span className="dash-count">{count}</span>}
  </button>
);

interface FoldableSectionProps {
  id: string;
  title: string;
  count?: number;
  children: ReactNode;
}

/** A section of the home page. The device remembers whether it is folded. */
export function FoldableSection({ id, title, count, children }: FoldableSectionProps) {
  // While folded, the children are not rendered, so state they hold is lost. The body element
  // itself stays, which keeps the title's aria-controls pointing at something that exists.
  const folded = useStore(foldedSections, (ids) => ids.includes(id));
  const name = `dash-${id}`;
  return (
    <section className={classNames('dash-section', name, folded && 'folded')} aria-labelledby={`${name}-h`}>
      <h2 id={`${name}-h`}>
        <FoldKey
          title={title}
          count={count}
          open={!folded}
          controls={`${name}-body`}
          onClick={() => setSectionFolded(id, !folded)}
        />
      </h2>
      <div id={`${name}-body`} className="dash-body">
        {!folded && children}
      </div>
    </section>
  );
}
