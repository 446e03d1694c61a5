/*
 * Turns the search choices into text: label tables for the menus, a pill for each narrowing
 * choice, and a one-line summary for the filter key. The pills and the summary share
 * `narrowPills`, so both agree on which choices count as narrowing. An empty label is the sign
 * throughout that a choice is at its default and has nothing to show. The query, the sort and the
 * server get no pill here.
 */
import { agentLabel } from '~/core/model/harnesses';
import { projectLabel } from '~/core/sessions/projects';
import { formatItems, type TextKey, type Translate } from '~/i18n/runtime';
import { chatsShowLabels } from '~/sessions/chats/chatsFilters';
import {
  defaultNarrow,
  type SearchChoices,
  type SearchFilter,
  type SearchNarrow,
  type SearchSection,
  searchSections,
} from './searchChoices';

/**
 * Typed as a full record, so a sort added to the choices fails to compile until it has a label
 * here. The other tables work the same way.
 */
export const searchSortLabels: Record<SearchChoices['sort'], TextKey> = {
  newest: 'search.sortNewest',
  oldest: 'search.sortOldest',
  best: 'search.sortBest',
  thread: 'search.sortThread',
};

export const sectionLabels: Record<SearchSection, TextKey> = {
  threads: 'search.threads',
  messages: 'search.messages',
  docs: 'search.docs',
  memory: 'search.memory',
};

export const whoLabels: Record<SearchNarrow['who'], TextKey> = {
  anyone: 'search.whoAnyone',
  me: 'search.whoMe',
  agent: 'search.whoAgent',
};

export const whenLabels: Record<SearchNarrow['when'], TextKey> = {
  any: 'search.whenAny',
  day: 'search.whenDay',
  week: 'search.whenWeek',
  month: 'search.whenMonth',
  year: 'search.whenYear',
};

export const kindLabels: Record<SearchNarrow['kind'], TextKey> = {
  all: 'search.kindAll',
  coding: 'search.kindCoding',
  rooms: 'search.kindRooms',
};

/** Names the sections that are on or those that are off, whichever are fewer; empty when all are on. */
function sectionsLabel(t: Translate, on: SearchSection[]): string {
  // Built from `searchSections`, so the names of the missing sections come in the fixed order.
  const off = searchSections.filter((section) => !on.includes(section));
  if (!off.length) return '';
  if (!on.length) return t('search.noSections');
  const names = (sections: SearchSection[]) => formatItems(sections.map((section) => t(sectionLabels[section])));
  // With four sections, three on and one off names the one that is off, and one on and three off
  // names the one that is on. A tie of two and two names those that are off.
  return off.length <= on.length
    ? t('search.withoutSections', { sections: names(off) })
    : t('search.onlySections', { sections: names(on) });
}

/** A choice that differs from its default, and the change that takes it back. */
interface SearchPill {
  key: string;
  label: string;
  /**
   * Holds just the key that it takes back, so clearing one pill leaves the other choices alone.
   */
  reset: Partial<SearchChoices>;
}

/**
 * Drops the pills whose label is empty, which lets the lists below name every choice without a
 * condition around each.
 */
const labelled = (pills: SearchPill[]) => pills.filter(({ label }) => label);

/**
 * The reset for the sections hands out the array of `defaultNarrow` itself, so whoever receives it
 * must not change it in place. The other resets repeat the defaults as literals and have to be
 * kept equal to `defaultNarrow`.
 */
const narrowPills = (t: Translate, { sections, who, when, kind }: SearchNarrow) =>
  labelled([
    { key: 'sections', label: sectionsLabel(t, sections), reset: { sections: defaultNarrow.sections } },
    { key: 'who', label: who === 'anyone' ? '' : t(whoLabels[who]), reset: { who: 'anyone' } },
    { key: 'when', label: when === 'any' ? '' : t(whenLabels[when]), reset: { when: 'any' } },
    { key: 'kind', label: kind === 'all' ? '' : t(kindLabels[kind]), reset: { kind: 'all' } },
  ]);

/** Every choice that narrows the search; none while the filter is plain. */
export function searchPills(t: Translate, choices: SearchFilter & SearchNarrow): SearchPill[] {
  const { show, harness, project } = choices;
  const filterPills = labelled([
    { key: 'show', label: show === 'all' ? '' : t(chatsShowLabels[show]), reset: { show: 'all' } },
    { key: 'agent', label: harness ? agentLabel(harness) : '', reset: { harness: null } },
    { key: 'project', label: project ? projectLabel(project, undefined, t) : '', reset: { project: null } },
  ]);
  return [...filterPills, ...narrowPills(t, choices)];
}

/** What the search is narrowed to, in one line. */
export function filterLabel(t: Translate, choices: SearchFilter & SearchNarrow): string {
  const { show, project, harness } = choices;
  // A choice at its default leaves false, null or an empty string here, and the filter below
  // removes them all before joining. If nothing remains, the label for showing all stands in, so
  // the key is not left without a choice to name.
  const parts = [
    show !== 'all' && t(chatsShowLabels[show]),
    project && projectLabel(project, undefined, t),
    harness && agentLabel(harness),
    ...narrowPills(t, choices).map(({ label }) => label),
  ];
  return parts.filter(Boolean).join(' · ') || t(chatsShowLabels.all);
}
