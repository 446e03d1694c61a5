/*
 * Shows the styles as an indented tree whose branches unfold in place, and opens any one style as
 * a page. The parent has already filtered and sorted the top level; `styleRows` turns those roots
 * and the unfolded keys into a flat list of rows. The set of unfolded branches belongs to the
 * parent and survives a remount, whereas the open page is local and does not.
 */
import { ChevronDown, ChevronRight } from 'lucide-react';
import { useState } from 'react';
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import { toggled } from '~/lib/data/lists';
import { stylePathText } from '~/media/practice/practiceItems';
import { MediaRows } from '~/media/ui/lists/MediaRow';
import type { LabelledChoice } from '~/media/ui/mediaChoice';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { HeadingPage, HeadingRow, type HeadingViewProps, TopStyleTools, useTopStyle } from './headingParts';
import { type HeadingSort, shownStyles, styleKey, styleRows } from './headings';
import { type StyleGroup, styleGroupAt } from './styleTree';

/**
 * The indent for each level below the top. A top-level style has a path of one name and gets 0rem;
 * a path of three names gets 2.5rem.
 */
const indentRem = 1.25;

interface FoldKeyProps {
  group: StyleGroup;
  /** Undefined when there is nothing to unfold. */
  open: boolean | undefined;
  onToggle: () => void;
}

/** The start of a style's row: its indent, and the caret. */
function FoldKey({ group: { name, path }, open, onToggle }: FoldKeyProps) {
  const t = useTranslate();
  const Caret = open ? ChevronDown : ChevronRight;
  // The span is drawn even without a caret, so a style with nothing beneath it keeps the indent of
  // its level.
  return (
    <span className="practice-fold" style={{ marginInlineStart: `${(path.length - 1) * indentRem}rem` }}>
      {open !== undefined && (
        <Key
          look="icon"
          aria-expanded={open}
          aria-label={t(open ? 'media.practiceStyleFold' : 'media.practiceStyleUnfold', { name })}
          onClick={() => onToggle()}
        >
          <Caret size="1em" aria-hidden />
        </Key>
      )}
    </span>
  );
}

interface StylesViewProps extends HeadingViewProps {
  tree: Map<string, StyleGroup>;
  /** The top-level styles that the find text leaves, in their order. */
  shown: StyleGroup[];
  /**
   * Comes from the parent because `shown` is sorted by it there. Sorting the lower levels by a
   * separate choice would let the two disagree.
   */
  sort: LabelledChoice<HeadingSort>;
  /**
   * Holds keys made by `styleKey`, the same function that the toggle below uses; another form of
   * key would not match any row.
   */
  unfolded: string[];
  setUnfolded: (keys: string[]) => void;
}

/** The catalogue as a tree of styles. */
export function StylesView(props: StylesViewProps) {
  const { tree, shown, sort, unfolded, setUnfolded, now, query, setQuery, onFilterOpen, renderRow } = props;
  const t = useTranslate();
  // The full path is kept, not the name alone, so two styles of the same name under different
  // parents stay apart. The empty path stands for the list.
  const [openPath, setOpenPath] = useState<string[]>([]);
  // The first list of names is every top-level style in the tree, the second those that the find
  // text leaves.
  const top = useTopStyle(
    'mivora.media.practice.styleTop',
    [...tree.keys()],
    shown.map(({ name }) => name),
  );

  const open = styleGroupAt(tree, openPath);
  // On an open page the chips are the styles directly beneath it, with their numbers of practices,
  // and they obey the current find text and sort. Going back sets the empty path, so it leads from
  // any depth straight to the list, not to the parent style.
  if (open) {
    return (
      <HeadingPage
        heading={open}
        region={stylePathText(open.path.slice(0, -1))}
        more={open.last > 0 && formatAgo(t, now - open.last)}
        chips={shownStyles(open.kids, query, sort.value).map(({ name, practices }) => `${name} ${practices.length}`)}
        backLabel={t('media.practiceStyleAll')}
        onBack={() => setOpenPath([])}
        renderRow={renderRow}
      />
    );
  }

  // Without a chosen top style every root passes; with one, just its own branch remains. A style
  // that the find text has already removed from `shown` does not come back through this choice.
  const roots = shown.filter(({ name }) => !top.value || name === top.value);
  return (
    <>
      <TopStyleTools
        id="practice-styles-filter"
        query={query}
        setQuery={setQuery}
        placeholder={t('media.practiceStyleFind')}
        top={top}
        sort={sort}
        onFilterOpen={onFilterOpen}
      />
      <LoadState empty={roots.length === 0} typed={query} filtered />
      <MediaRows>
        {styleRows(roots, { query, sort: sort.value, unfolded }).map(({ group, kids, open }) => (
          <HeadingRow
            key={styleKey(group)}
            heading={group}
            now={now}
            art={
              <FoldKey
                group={group}
                open={kids > 0 ? open : undefined}
                onToggle={() => setUnfolded(toggled(unfolded, styleKey(group)))}
              />
            }
            more={kids > 0 && t('media.practiceStyleKids', { count: kids })}
            openLabel={t('media.practiceOpenStyle', { name: group.name })}
            onOpen={() => setOpenPath(group.path)}
          />
        ))}
      </MediaRows>
    </>
  );
}
