/*
 * Renders a section's row as a button, marked by class and by `aria-current` when it is the
 * current section. Without a current section no row is marked.
 */
import { SectionLabel } from '~/shell/nav/SectionLabel';
import type { Section } from '~/shell/nav/sections';

interface SectionTabProps {
  section: Section;
  current?: Section;
  onPick: () => void;
}

/** A section's row in the menu. */
export const SectionTab = ({ section, current, onPick }: SectionTabProps) => (
  <button
    type="button"
    className={section === current ? 'menu-tab on' : 'menu-tab'}
    aria-current={section === current ? 'page' : undefined}
    onClick={onPick}
  >
    <SectionLabel section={section} />
  </button>
);
