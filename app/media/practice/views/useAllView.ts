import { useState } from 'react';
import * as v from 'valibot';
import { discoverPractice, type PracticeCatalog } from '~/core/api/media/practice';
import { useTranslate } from '~/i18n/runtime';
import { useStore, windowStore } from '~/lib/store';
import { useTyped } from '~/media/page/mediaContext';
import { useLabelledChoice } from '~/media/ui/mediaChoice';
import {
  groupingLabels,
  groupPractices,
  listedPractices,
  listLabels,
  matchingPractices,
  practiceSortLabels,
  sortPractices,
} from './allViewRules';

/** What shows in place of the catalogue: a search of the video site by the typed words, or by one of its styles. */
type Finding = { by: 'words' } | { by: 'style'; style: string };

const chosenStyle = windowStore('mivora.media.practice.findStyle', v.string(), '');

/** The choices of the all view, and its groups. They outlast a visit to another view. */
export function useAllView(catalog: PracticeCatalog, seedQuery = '') {
  const t = useTranslate();
  const filter = useLabelledChoice('mivora.media.practice.list', listLabels, 'all');
  const grouping = useLabelledChoice('mivora.media.practice.group', groupingLabels, 'source');
  const sort = useLabelledChoice('mivora.media.practice.sort', practiceSortLabels, 'usual');
  const [query, setQuery] = useTyped('find', seedQuery);
  const style = useStore(chosenStyle);
  const [search, setSearch] = useTyped('search', seedQuery && '1');
  const byWords = search !== '';
  const setByWords = (on: boolean) => setSearch(on ? '1' : '');
  const finding: Finding | undefined = byWords ? { by: 'words' } : style ? { by: 'style', style } : undefined;
  const [drill, setDrill] = useState<string[]>([]);
  const [findStyles, setFindStyles] = useState<string[]>([]);

  const findStyle = (name: string) => {
    chosenStyle.set(name);
    setByWords(false);
    setQuery('');
  };
  const toggleFind = () => {
    chosenStyle.set('');
    setByWords(!byWords);
  };
  /** Returns to the catalogue. The words of a search are no filter for it. */
  const endFind = () => {
    if (finding) setQuery('');
    setByWords(false);
    chosenStyle.set('');
  };

  const learnFindStyles = (names: string[]) => names.length > 0 && setFindStyles(names);
  const loadFindStyles = () => {
    if (findStyles.length > 0) return;
    // The menu is of use without them, and asks again the next time it opens.
    discoverPractice().then(
      ({ styles }) => learnFindStyles(styles),
      () => {},
    );
  };

  const sorted = sortPractices(listedPractices(catalog, filter.value), sort.value);
  const groups = groupPractices(t, matchingPractices(sorted, query), {
    grouping: grouping.value,
    tree: catalog.styles,
    drill,
  });
  return {
    filter,
    grouping,
    sort,
    query,
    setQuery,
    finding,
    findStyle,
    toggleFind,
    endFind,
    drill,
    setDrill,
    findStyles,
    learnFindStyles,
    loadFindStyles,
    groups,
  };
}

export type AllViewModel = ReturnType<typeof useAllView>;
