/*
 * Lists the body areas that the practices name, and opens one of them as a page of its practices.
 * The catalogue is first narrowed to the chosen top-level style, then gathered into areas, and the
 * find text is applied last. The open area is local state, so mounting the view afresh returns to
 * the list.
 */
import { useState } from 'react';
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import { stylePathOf } from '~/media/practice/practiceItems';
import { MediaRows } from '~/media/ui/lists/MediaRow';
import { useLabelledChoice } from '~/media/ui/mediaChoice';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { HeadingPage, HeadingRow, type HeadingViewProps, TopStyleTools, useTopStyle } from './headingParts';
import { bodyHeadings, commonestChips, headingSortLabels, nameMatches } from './headings';
import type { StyleGroup } from './styleTree';

/**
 * Reuses the sort keys of the other heading views and only renames "tree", which here stands for
 * the order of body areas instead of styles.
 */
const bodySortLabels = { ...headingSortLabels, tree: 'media.practiceSortBody' } as const;

interface BodyViewProps extends HeadingViewProps {
  tree: Map<string, StyleGroup>;
  /** The top-level styles as the styles view shows them. */
  styles: StyleGroup[];
}

/** The catalogue by the area of the body that a practice works on. */
export function BodyView({ catalog, tree, styles, now, query, setQuery, onFilterOpen, renderRow }: BodyViewProps) {
  const t = useTranslate();
  const [openName, setOpenName] = useState<string>();
  const sort = useLabelledChoice('mivora.media.practice.bodySort', bodySortLabels, 'tree');
  // A style is offered as a filter only if at least one of its practices names a body area;
  // picking any other would leave the list empty.
  const withAreas = styles.filter(({ practices }) => practices.some(({ body }) => body.length > 0));
  const top = useTopStyle(
    'mivora.media.practice.bodyTop',
    [...tree.keys()],
    withAreas.map(({ name }) => name),
  );
  // Filtering happens before the areas are built, so their counts and last-played times cover the
  // chosen style alone. A practice with the path Yoga, Yin counts under Yoga.
  const counted = catalog.items.filter((item) => !top.value || stylePathOf(item)[0] === top.value);
  const areas = bodyHeadings(counted, catalog.body_areas, sort.value);

  // The name is kept rather than the heading, so the page shows fresh figures whenever the
  // catalogue changes. If no area has that name any more, the list appears instead. The lookup
  // ignores the find text, which therefore cannot close an open page.
  const open = areas.find(({ name }) => name === openName);
  if (open) {
    return (
      <HeadingPage
        heading={open}
        more={open.last > 0 && formatAgo(t, now - open.last)}
        chips={commonestChips(open.practices.map(({ style }) => style))}
        backLabel={t('media.practiceBodyAll')}
        onBack={() => setOpenName(undefined)}
        renderRow={renderRow}
      />
    );
  }

  // The text is matched against finished headings, so it hides areas without changing the counts
  // of those that stay.
  const shown = areas.filter((area) => nameMatches(area, query));
  return (
    <>
      <TopStyleTools
        id="practice-body-filter"
        query={query}
        setQuery={setQuery}
        placeholder={t('media.practiceBodyFind')}
        top={top}
        sort={{ ...sort, label: t(headingSortLabels[sort.value]) }}
        onFilterOpen={onFilterOpen}
      />
      <LoadState empty={shown.length === 0} typed={query} filtered />
      <MediaRows>
        {shown.map((area) => (
          <HeadingRow
            key={area.name}
            heading={area}
            now={now}
            openLabel={t('media.practiceOpenStyle', { name: area.name })}
            onOpen={() => setOpenName(area.name)}
          />
        ))}
      </MediaRows>
    </>
  );
}
