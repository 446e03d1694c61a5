/*
 * Shows library rows gathered by genre or by person: a list of the entries, or the page of the one
 * that is open. Which one is open is not kept here. A tap hands the entry's key to `onOpen`, the
 * choice comes back through the props, and the page's way back hands over `undefined`. Both pages
 * are built alike, from a profile card over the plain rows of the entry.
 */
import { formatAgo } from '~/i18n/formatAgo';
import { useTranslate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';
import type { LibraryKind } from '~/media/page/tabNames';
import type { ChannelRef } from '~/media/player/mediaNames';
import { MediaRow, MediaRows, NearRows } from '~/media/ui/lists/MediaRow';
import { MediaArt } from '~/media/ui/MediaArt';
import { initialOf, ProfileCard } from '~/media/ui/ProfileCard';
import { useInnerPage } from '~/shell/nav/scroll/scrollPlaces';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { PlainRows, type RenderRow } from './LibraryRows';
import { listPeople, type RowGroup } from './model/groups';
import { peopleLabel } from './model/libraryLists';
import type { People } from './usePeople';

interface GenresViewProps {
  genres: RowGroup[];
  /**
   * The key of a genre, not its name; `undefined` shows the list.
   */
  opened: string | undefined;
  /** In seconds. */
  now: number;
  onOpen: (key: string | undefined) => void;
  renderRow: RenderRow;
}

/**
 * A component of its own, because a hook can't be called on a condition: `useInnerPage` has to run
 * only while a genre is open.
 */
function GenrePage({ genre, onBack, renderRow }: { genre: RowGroup; onBack: () => void; renderRow: RenderRow }) {
  const t = useTranslate();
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
  // A key that fits none of the genres, as when the open one has lost its last row, falls through
  // to the list.
  const open = genres.find(({ key }) => key === opened);
  if (open) return <GenrePage genre={open} onBack={() => onOpen(undefined)} renderRow={renderRow} />;
  if (genres.length === 0) return <LoadState empty={t('media.genresNone')} />;
  // A `last` of 0 gives no badge. Otherwise it is in seconds like `now`: with `now` at 1000 and
  // `last` at 940, the badge tells of 60 seconds.
  return (
    <MediaRows data-testid="media-genres">
      {genres.map(({ key, name, rows, last }) => (
        <MediaRow
          key={key}
          title={name}
          titleKey={{ 'aria-label': t('media.genreOpen', { name }), onClick: () => onOpen(key) }}
          sub={t('media.peopleHere', { n: rows.length })}
          badge={last > 0 && formatAgo(t, now - last)}
        />
      ))}
    </MediaRows>
  );
}

interface PeopleViewProps {
  kind: LibraryKind;
  people: People;
  query: string;
  /** In seconds. */
  now: number;
  onOpen: (key: string | undefined) => void;
  onChannel?: (who: ChannelRef) => void;
  renderRow: RenderRow;
}

/**
 * The heading works without a profile: the name then comes from the group of rows. The number of
 * plays is added only if it says more than the number of rows, so 3 rows with 7 plays show both,
 * and 3 rows with 3 plays only the first.
 */
function PersonPage({ person, kind, people, onOpen, onChannel, renderRow }: PeopleViewProps & { person: RowGroup }) {
  const t = useTranslate();
  const { name, rows, plays } = person;
  const { profile } = people;
  // One function for the card's back key and for `useInnerPage`, so both ways out clear the same
  // choice.
  const close = () => onOpen(undefined);
  useInnerPage(close);
  return (
    <>
      <ProfileCard
        {...profile}
        name={profile?.name || name}
        photoLarge={profile?.photo_large}
        mine={dotted(
          t('media.peopleHere', { n: rows.length }),
          plays > rows.length && t('media.profilePlayed', { n: plays }),
        )}
        backLabel={t('media.peopleBack', { who: t(peopleLabel(kind)) })}
        onBack={close}
        action={
          kind === 'music' && onChannel && <Key onClick={() => onChannel({ name })}>{t('media.channelOpen')}</Key>
        }
      />
      <PlainRows rows={rows} renderRow={renderRow} />
    </>
  );
}

/**
 * Outside the component, so that `NearRows` gets the same function on each render.
 */
const keyOf = ({ key }: RowGroup) => key;

function PeopleList({ people: { groups, placeOf, placePath }, query, now, onOpen }: PeopleViewProps) {
  const t = useTranslate();
  // The query and the chosen place both narrow the list, so the text for an empty one is told
  // whether a place is set.
  const listed = listPeople(groups, query, placePath.matches);
  if (listed.length === 0) return <LoadState empty={t('media.peopleNone')} filtered={placePath.where !== ''} />;

  const renderPerson = ({ key, name, rows, last }: RowGroup) => {
    // A person may have no known place. The missing parts drop out: a city and a country without a
    // state give "Oslo, Norway".
    const { photo, city, state, country } = placeOf(name) ?? {};
    return (
      <MediaRow
        art={
          <MediaArt src={photo} shape="round">
            {initialOf(name)}
          </MediaArt>
        }
        title={name}
        titleKey={{ 'aria-label': t('media.practiceOpenTeacher', { name }), onClick: () => onOpen(key) }}
        sub={dotted(t('media.peopleHere', { n: rows.length }), [city, state, country].filter(Boolean).join(', '))}
        badge={last > 0 && formatAgo(t, now - last)}
      />
    );
  };
  return (
    <NearRows lines={listed} keyOf={keyOf}>
      {renderPerson}
    </NearRows>
  );
}

/** The artists, authors or shows of the list, or the one who is open. */
export function PeopleView(props: PeopleViewProps) {
  // Here the open entry comes as the group itself, so there is no key to look up as there is for
  // genres.
  const { open } = props.people;
  return open ? <PersonPage {...props} person={open} /> : <PeopleList {...props} />;
}
