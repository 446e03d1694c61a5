/*
 * Draws library rows, either as a plain list that can be cut short or under group heads that fold.
 * Both forms hand one flat list of lines to `NearRows` and leave the look of a row to the caller's
 * `renderRow`. For groups, `linesOf` first turns the heads and their unfolded rows into such
 * lines. Which groups are folded is the caller's state, while showing the rest of a short list is
 * local.
 */
import { Info } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { type Translate, useTranslate } from '~/i18n/runtime';
import type { ChannelRef } from '~/media/player/mediaNames';
import { GroupHead, NearRows } from '~/media/ui/lists/MediaRow';
import { Key } from '~/shell/ui/Key';
import type { GroupedRows as Groups } from './model/groups';
import type { LibraryRow } from './model/libraryRow';

const fewRows = 8;

export type RenderRow = (row: LibraryRow) => ReactNode;

interface PlainRowsProps {
  rows: LibraryRow[];
  renderRow: RenderRow;
  /** Shows only the first few, with a key for the rest. */
  short?: boolean;
}

export function PlainRows({ rows, renderRow, short = false }: PlainRowsProps) {
  const t = useTranslate();
  const [showsAll, setShowsAll] = useState(false);
  // With 20 rows, 8 show and the key offers 12 more. With exactly 8 there is nothing to add, so no
  // key appears.
  const hasMore = short && rows.length > fewRows;
  return (
    <>
      <NearRows lines={hasMore && !showsAll ? rows.slice(0, fewRows) : rows} keyOf={({ id }) => String(id)}>
        {renderRow}
      </NearRows>
      {hasMore && (
        <Key look="quiet" aria-expanded={showsAll} onClick={() => setShowsAll(!showsAll)}>
          {showsAll ? t('speech.recentFewer') : t('speech.recentMore', { n: rows.length - fewRows })}
        </Key>
      )}
    </>
  );
}

/**
 * Either a row or a group's head. The presence of `row` tells them apart, so a head must not get a
 * field of that name.
 */
type Line = { key: string; row: LibraryRow } | { key: string; name: string; count: number; named: boolean };

/** Every group's head, followed by its rows unless it is folded. */
function linesOf(t: Translate, { named, mixes, unknown }: Groups, folded: string[]): Line[] {
  // The prefix keeps a group whose own key is `mixes` apart from the fixed one: it becomes `named
  // mixes`. The same strings are what `folded` holds.
  const groups = [
    ...named.map(({ key, name, rows }) => ({ key: `named ${key}`, name, rows, named: true })),
    { key: 'mixes', name: t('media.groupMixes'), rows: mixes, named: false },
    { key: 'unknown', name: t('media.notKnown'), rows: unknown, named: false },
  ];
  return groups.flatMap(({ rows, ...head }): Line[] => {
    // A group without rows gets no head either.
    if (rows.length === 0) return [];
    const shown = folded.includes(head.key) ? [] : rows;
    // The head counts the whole group, even when folded. Row keys start with the head's key, so an
    // item that stands in two groups still has two distinct keys.
    return [{ ...head, count: rows.length }, ...shown.map((row) => ({ key: `${head.key}/${row.id}`, row }))];
  });
}

interface GroupedRowsProps {
  groups: Groups;
  folded: string[];
  /**
   * Gets the key of the head as `linesOf` made it, prefix included.
   */
  onFold: (group: string) => void;
  renderRow: RenderRow;
  /** Given when the groups are artists, whose channels can be opened. */
  onChannel?: (who: ChannelRef) => void;
}

/** Rows under heads that fold them. */
export function GroupedRows({ groups, folded, onFold, renderRow, onChannel }: GroupedRowsProps) {
  const t = useTranslate();
  const renderLine = (line: Line) => {
    if ('row' in line) return renderRow(line.row);
    // `named` is false for the mixes and the unknown, whose titles are translated texts and not
    // artists, so they get no channel key.
    const { key, name, count, named } = line;
    return (
      <GroupHead name={name} count={count} open={!folded.includes(key)} onToggle={() => onFold(key)}>
        {named && onChannel && (
          <Key look="icon" aria-label={t('media.channelOpenFor', { name })} onClick={() => onChannel({ name })}>
            <Info size="1em" aria-hidden />
          </Key>
        )}
      </GroupHead>
    );
  };
  return (
    <NearRows lines={linesOf(t, groups, folded)} keyOf={({ key }) => key}>
      {renderLine}
    </NearRows>
  );
}
