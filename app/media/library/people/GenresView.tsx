/*
 * Shows either a list of genres or the rows of a single one, depending on which name is open. It
 * keeps no state of its own: a tap reports the name through onOpen, and the caller passes it back
 * as opened. Going back reports undefined, which returns to the list.
 */
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import type { RowGroup } from '~/media/library/model/groups';
import { PlainRows, type RenderRow } from '~/media/library/rows/PlainRows';
import { ProfileCard } from '~/media/sheets/profile/ProfileCard';
import { MediaRow, MediaRows } from '~/media/ui/rows/MediaRow';
import { useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { LoadState } from '~/shell/ui/feedback/LoadState';

interface GenresViewProps {
  genres: RowGroup[];
  opened: string | undefined;
  /** In seconds. */
  now: number;
  onOpen: (name: string | undefined) => void;
  renderRow: RenderRow;
}

function GenrePage({ genre, onBack, renderRow }: { genre: RowGroup; onBack: () => void; renderRow: RenderRow }) {
  const t = useTranslate();
  // A hook may not be called conditionally, so the open genre is a component of its own and this
  // is active only while it is mounted.
  useInnerPage(onBack);
  return (
    <>
      <ProfileCard
        name={genre.name}
        mine={t('media.peopleHere', { n: genre.rows.length })}
        backLabel={t('media.genresBack')}
        onBack={onBack}
      />
      <PlainRows rows={genre.rows} renderRow={renderRow} />
    </>
  );
}

/** The genres of the list, or the one that is open. */
export function GenresView({ genres, opened, now, onOpen, renderRow }: GenresViewProps) {
  const t = useTranslate();
  // If the rows change and the open genre is no longer among them, nothing is found and the list
  // shows again.
  const open = genres.find(({ name }) => name === opened);
  if (open) return <GenrePage genre={open} onBack={() => onOpen(undefined)} renderRow={renderRow} />;
  if (genres.length === 0) return <LoadState empty={t('media.genresNone')} />;
  // Genres are grouped by their exact name, so a name is unique enough to be the key.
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
