/*
 * Switches between the all view, which the parent passes in as children, and the views by teacher,
 * style and body area. The headings and the style tree are built here from one catalogue, because
 * the labels of the switch need their counts even while another view is open. State that must
 * outlive a change of view, such as unfolded styles and loaded profiles, is held here too, since
 * the chosen view is mounted afresh.
 */
import { type ReactNode, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useTyped } from '~/media/page/mediaContext';
import { ToggleStrip } from '~/media/ui/choices';
import { useLabelledChoice, useMediaChoice } from '~/media/ui/mediaChoice';
import { BodyView } from './BodyView';
import type { HeadingViewProps } from './headingParts';
import { headingSortLabels, shownStyles, teacherHeadings } from './headings';
import { StylesView } from './StylesView';
import { buildStyleTree } from './styleTree';
import { TeachersView, teacherProfileLoader } from './TeachersView';

const views = ['all', 'teachers', 'styles', 'body'] as const;
type View = (typeof views)[number];

/** The search box of a view. */
const findIn = (view: View) => `find in ${view}`;

interface PracticeViewsProps extends Omit<HeadingViewProps, 'query' | 'setQuery'> {
  /** Starts with the all view, whichever is stored. */
  startWithAll: boolean;
  /** The all view. */
  children: ReactNode;
}

/** The switch between all practices, teachers, styles and body areas, and the chosen view. */
export function PracticeViews({ startWithAll, children, ...shared }: PracticeViewsProps) {
  const t = useTranslate();
  const { items, styles } = shared.catalog;
  // The choice is remembered between visits, with "all" as the starting value.
  const [stored, store] = useMediaChoice('mivora.media.practice.view', views, 'all');
  // A view is mounted afresh at every choice, which closes the page that is open in it.
  const [timesChosen, setTimesChosen] = useState(0);
  // Read here whichever view is open, because the count on the styles key follows the text typed
  // in the styles view.
  const [styleQuery] = useTyped(findIn('styles'));
  const [unfolded, setUnfolded] = useState<string[]>([]);
  // The function is passed uncalled, so React runs it once at mount. Calling it in the render
  // would make a new loader, with an empty cache, each time.
  const [loadProfile] = useState(teacherProfileLoader);
  const styleSort = useLabelledChoice('mivora.media.practice.styleSort', headingSortLabels, 'tree');

  const teachers = teacherHeadings(items);
  const tree = buildStyleTree(styles, items);
  // Also handed to the body view, so the find text and the order of the styles view shape the list
  // of styles offered there.
  const topStyles = shownStyles(tree, styleQuery, styleSort.value);
  const areaCount = new Set(items.flatMap(({ body }) => body)).size;
  // A false label takes the view out of the switch. For styles that test uses an empty find text,
  // while the number shown uses the typed one: a text that matches nothing gives a count of 0 but
  // keeps the key in place.
  const labels: Record<View, string | false> = {
    all: t('media.practiceShowAll'),
    teachers: teachers.length > 0 && `${t('media.practiceTeachers')} ${teachers.length}`,
    styles: shownStyles(tree, '', 'tree').length > 0 && `${t('media.practiceStyles')} ${topStyles.length}`,
    body: areaCount > 0 && `${t('media.practiceBody')} ${areaCount}`,
  };
  const choices = views.flatMap((value) => (labels[value] ? [{ value, label: labels[value] }] : []));
  // Falls back to "all" when the stored view has nothing to show, or when the caller asks for it
  // and nothing has been chosen since mounting. The stored value is left alone, so it applies
  // again on a later visit.
  const view = labels[stored] && !(startWithAll && timesChosen === 0) ? stored : 'all';
  const choose = (chosen: View) => {
    store(chosen);
    // The counter is the key of the container below, so raising it remounts the view even if the
    // same one is chosen again.
    setTimesChosen(timesChosen + 1);
  };
  // Each view has its own find text under its own name, so changing views does not carry the words
  // across.
  const [query, setQuery] = useTyped(findIn(view));
  const props = { ...shared, query, setQuery };

  return (
    <>
      {choices.length > 1 && (
        <ToggleStrip label={t('media.practice')} value={view} choices={choices} onChoose={choose} />
      )}
      <div key={timesChosen} className="practice-view">
        {view === 'all' && children}
        {view === 'teachers' && <TeachersView {...props} teachers={teachers} loadProfile={loadProfile} />}
        {view === 'styles' && (
          <StylesView
            {...props}
            tree={tree}
            shown={topStyles}
            sort={styleSort}
            unfolded={unfolded}
            setUnfolded={setUnfolded}
          />
        )}
        {view === 'body' && <BodyView {...props} tree={tree} styles={topStyles} />}
      </div>
    </>
  );
}
