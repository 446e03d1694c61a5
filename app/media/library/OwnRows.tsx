/*
 * Picks one view for the rows it is handed: a text when there are none, then genres, people, a
 * plain list or groups, tested in that order. It keeps no state of its own. What is open, folded
 * or typed comes in with `view`, and taps go back through `model`. Each view that shows rows gets
 * the same `renderRow`, so a row looks and acts alike in all of them.
 */
import type { LibraryItem } from '~/core/api/media/mediaLibrary';
import { useTranslate } from '~/i18n/runtime';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { groupRows, listGenres } from './model/groups';
import type { LibraryModel, LibraryView } from './model/LibraryModel';
import { listChoice } from './model/libraryLists';
import type { LibraryRow } from './model/mixes';
import { GenresView } from './people/GenresView';
import { PeopleView } from './people/PeopleView';
import type { People } from './people/usePeople';
import { GroupedRows } from './rows/GroupedRows';
import { PlainRows } from './rows/PlainRows';
import { RecentRow, type RowSetting } from './rows/RecentRow';

interface OwnRowsProps {
  model: LibraryModel;
  view: LibraryView;
  rows: LibraryItem[];
  people: People;
  setting: RowSetting;
}

/** What the user played or keeps: by genre, by person, in groups or as a plain list. */
export function OwnRows({ model, view, rows, people, setting }: OwnRowsProps) {
  const t = useTranslate();
  const { kind, list, groupedBy, player, now, onChannel } = setting;
  // Trimmed, so that a query of spaces alone counts as none, here and in `short` below.
  const query = view.query.trim();
  const renderRow = (row: LibraryRow) => <RecentRow row={row} setting={setting} />;
  const shared = { now, onOpen: model.open, renderRow };

  // Stands before the sub-views, so without rows neither of them mounts, whichever is chosen.
  if (rows.length === 0) return <LoadState empty={t(listChoice(kind, list).empty)} typed={query} />;
  if (view.subView === 'genres') {
    return <GenresView genres={listGenres(rows, view.sort)} opened={view.opened} {...shared} />;
  }
  if (view.subView === 'people') {
    return <PeopleView kind={kind} people={people} query={query} onChannel={onChannel} {...shared} />;
  }
  // The list is short only inside the player, and a query lifts that.
  if (!groupedBy) return <PlainRows rows={rows} renderRow={renderRow} short={player !== undefined && !query} />;
  return (
    <GroupedRows
      groups={groupRows(rows, kind, groupedBy)}
      folded={view.folded}
      onFold={model.toggleFold}
      renderRow={renderRow}
      onChannel={groupedBy === 'artist' ? onChannel : undefined}
    />
  );
}
