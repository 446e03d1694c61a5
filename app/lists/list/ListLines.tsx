/*
 * Draws an arranged list of rows, project or service headings and foldable sections, keeping only
 * a window of it in the page. useNearRange picks the window from the keys and known heights of the
 * lines, and two spacers take the place of the rest. The entries come already arranged, and a
 * press on a heading only changes the folds, which the owner holds. Row options are worked out
 * once for the whole list and handed to each row.
 */
import { ChevronRight } from 'lucide-react';
import { useListed } from '~/core/notices/listed';
import { projectLabel, projectShortName } from '~/core/sessions/projects';
import type { StateMap } from '~/core/sessions/reads/states';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useNearRange } from '~/lib/dom/useNearRange';
import { useStore } from '~/lib/store';
import { type ListView, listSettings } from '~/lists/model/listView';
import type { ArrangedList, ListEntry } from '~/sessions/chats/arrangeList';
import { closedGroupKey } from '~/sessions/chats/listItems';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import type { ListActions } from './actions/ListActions';
import { type RowOptions, ThreadRow } from './row/ThreadRow';
import type { Folds } from './useFolds';

/** Kept while the page lives, so that a list comes back at the very place where it was left. */
const lineHeights = { compact: new Map<string, number>(), full: new Map<string, number>() };

/**
 * A row of a known person goes by the person's key and not the session's, so it stays the same
 * line when another session stands for that person. Other lines start with their kind: a heading
 * and a group both called "web" become "head web" and "group web".
 */
const keyOf = (entry: ListEntry, people: ArrangedList['people']) =>
  entry.kind === 'row' ? (people.get(entry.row.session)?.key ?? entry.row.session) : `${entry.kind} ${entry.name}`;

const hasHeads = ({ sort }: ListView) => sort === 'project' || sort === 'service';

/**
 * A row need not name its project if it stands under headings or if the list is narrowed to one
 * project.
 */
const rowOptions = (view: ListView, compact: boolean): RowOptions => ({
  markArchived: ['all', 'remind', 'issues', 'changes'].includes(view.show),
  markDone: view.show === 'issues',
  hideProject: hasHeads(view) || view.project !== null,
  compact,
});

interface HeadProps {
  className: string;
  label: string;
  /**
   * Left out for sections, whose label already holds the number. A count of 0 is still shown.
   */
  count?: number;
  open: boolean;
  onToggle: () => void;
}

const Head = ({ className, label, count, open, onToggle }: HeadProps) => (
  <li className={`list-head ${className}`}>
    <button type="button" aria-expanded={open} onClick={onToggle}>
      <ChevronRight size="1.1em" aria-hidden />
      <span>{label}</span> {count !== undefined && <small>{count}</small>}
    </button>
  </li>
);

interface GroupHeadProps {
  item: Extract<ListEntry, { kind: 'head' | 'group' }>;
  folds: Folds;
}

/** The heading of a project, a service or a group of projects. */
function GroupHead({ item, folds }: GroupHeadProps) {
  const t = useTranslate();
  const isGroup = item.kind === 'group';
  const inGroup = !isGroup && item.group !== undefined;
  // Groups and projects are folded through the same closedHeads list, so a group's name is turned
  // into a key of its own first.
  const key = isGroup ? closedGroupKey(item.name) : item.name;
  // Open means absent from closedHeads, so a heading that was never touched starts open. Inside a
  // group the short project name is used.
  return (
    <Head
      className={inGroup ? 'in-group' : item.kind}
      label={isGroup ? item.name : (inGroup ? projectShortName : projectLabel)(item.name, undefined, t)}
      count={item.count}
      open={!folds.closedHeads.includes(key)}
      onToggle={() => folds.toggleHead(key)}
    />
  );
}

interface ListLinesProps {
  entries: ListEntry[];
  view: ListView;
  states: StateMap;
  people: ArrangedList['people'];
  actions: ListActions;
  folds: Folds;
}

/**
 * An empty array adds nothing in flatMap, so headings fall out and the sessions keep their order.
 */
const sessionsOf = (entries: ListEntry[]) =>
  entries.flatMap((entry) => (entry.kind === 'row' ? entry.row.session : []));

/** The rows and headings of a list. Only those near the view are in the page. */
export function ListLines({ entries, view, states, people, actions, folds }: ListLinesProps) {
  const t = useTranslate();
  const compact = useStore(listSettings[view.mode].compact);
  const fullTitles = useStore(listSettings[view.mode].fullTitles);
  // A line is of a different height in the compact look, hence a map for each look. A line that
  // has not been measured counts as 44 or 58 pixels.
  const { box, list, range } = useNearRange({
    lines: entries,
    keyOf: (entry) => keyOf(entry, people),
    heights: compact ? lineHeights.compact : lineHeights.full,
    estimate: compact ? 44 : 58,
  });
  const near = entries.slice(range.start, range.end);
  // Taken from all entries and not from the near ones, so scrolling does not change what is
  // reported as listed.
  const listed = sessionsOf(entries);
  useListed(listed);
  const options = rowOptions(view, compact);

  // The same heading can stand in the main section and in a folded one.
  const headsSeen = new Map<string, number>();
  const lines = near.map((entry) => {
    const key = keyOf(entry, people);
    if (entry.kind === 'row') {
      const { session } = entry.row;
      return (
        <ThreadRow
          key={key}
          row={entry.row}
          person={people.get(session)}
          state={states[session]}
          actions={actions}
          {...options}
        />
      );
    }
    // React needs unique keys among siblings. If "head web" comes twice in the window, the lines
    // get "head web 1" and "head web 2".
    const nth = (headsSeen.get(key) ?? 0) + 1;
    headsSeen.set(key, nth);
    if (entry.kind !== 'section') return <GroupHead key={`${key} ${nth}`} item={entry} folds={folds} />;
    // The reverse of headings: a section is open only if its name is in openSections, so it starts
    // folded.
    return (
      <Head
        key={key}
        className="section"
        label={t(entry.name === 'mail' ? 'threads.mailSection' : 'threads.archivedSection', { count: entry.count })}
        open={folds.openSections.includes(entry.name)}
        onToggle={() => folds.toggleSection(entry.name)}
      />
    );
  });

  const look = classNames(
    'thread-list',
    hasHeads(view) && 'grouped',
    compact && 'compact',
    fullTitles && 'full-titles',
    view.kind === 'agents' && 'agents-only',
  );
  // The spacers are as high as the lines left out, which keeps the scroll position true. The order
  // given to SortedKeys is that of the whole list, so it changes when rows move and not when the
  // window does.
  return (
    <div ref={box}>
      <div className="list-room" style={{ height: range.before }} />
      <ul ref={list} className={look}>
        <SortedKeys order={listed.join(' ')}>{lines}</SortedKeys>
      </ul>
      <div className="list-room" style={{ height: range.after }} />
    </div>
  );
}
