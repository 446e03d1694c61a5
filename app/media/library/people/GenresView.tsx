import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import type { RowGroup } from '~/media/library/model/groups';
import { PlainRows, type RenderRow } from '~/media/library/rows/PlainRows';
import { ProfileCard } from '~/media/sheets/profile/ProfileCard';
import { MediaRow, MediaRows } from '~/media/ui/rows/MediaRow';

interface GenresViewProps {
  genres: RowGroup[];
  opened: string | undefined;
  /** In seconds. */
  now: number;
  onOpen: (name: string | undefined) => void;
  renderRow: RenderRow;
}

/** The genres of the list, or the one that is open. */
export function GenresView({ genres, opened, now, onOpen, renderRow }: GenresViewProps) {
  const t = useTranslate();
  const open = genres.find(({ name }) => name === opened);
  if (open) {
    return (
      <>
        <ProfileCard
          name={open.name}
          mine={t('media.peopleHere', { n: open.rows.length })}
          backLabel={t('media.genresBack')}
          onBack={() => onOpen(undefined)}
        />
        <PlainRows rows={open.rows} renderRow={renderRow} />
      </>
    );
  }
  if (genres.length === 0) return <p className="load-state">{t('media.genresNone')}</p>;
  return (
    <MediaRows data-testid="media-genres">
      {genres.map(({ name, rows, last }) => (
        <MediaRow
          key={name}
          title={name}
          titleKey={{ 'aria-label': t('media.genreOpen', { name }), onClick: () => onOpen(name) }}
          sub={t('media.peopleHere', { n: rows.length })}
          badge={last > 0 && formatAgo(t, now - last)}
        />
      ))}
    </MediaRows>
  );
}
