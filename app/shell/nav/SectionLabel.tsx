import { useTranslate } from '~/i18n/runtime';
import { type Section, sectionLabels } from './sections';

/** What a section is called in the header and the menu. */
export function SectionLabel({ section }: { section: Section }) {
  const t = useTranslate();
  if (section !== 'organiser') return t(sectionLabels[section]);
  return t.rich('nav.organiserTab', { org: <span className="tab-org">Org</span> });
}
