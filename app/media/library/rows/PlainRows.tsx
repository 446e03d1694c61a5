/*
 * Draws library rows through the caller's `renderRow` and can hold back all but the first few
 * behind a key that toggles. Whether the rest shows is kept here, so it survives a change of
 * `rows` while the component stays mounted.
 */
import { type ReactNode, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import type { LibraryRow } from '~/media/library/model/mixes';
import { NearRows } from '~/media/ui/rows/NearRows';
import { Key } from '~/shell/ui/Key';

const fewRows = 8;

export type RenderRow = (row: LibraryRow) => ReactNode;

const keyOf = (row: LibraryRow) => String(row.id);

interface PlainRowsProps {
  rows: LibraryRow[];
  renderRow: RenderRow;
  /** Shows only the first few, with a key for the rest. */
  short?: boolean;
}

export function PlainRows({ rows, renderRow, short = false }: PlainRowsProps) {
  const t = useTranslate();
  const [showsAll, setShowsAll] = useState(false);
  // With `short`, 8 rows all show without a key, while 11 show 8 and a key that offers 3 more.
  const hasMore = short && rows.length > fewRows;
  return (
    <>
      <NearRows lines={hasMore && !showsAll ? rows.slice(0, fewRows) : rows} keyOf={keyOf}>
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
