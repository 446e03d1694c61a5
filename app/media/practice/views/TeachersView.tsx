/*
 * Lists the teachers with filters by place and name, and opens one as a page with their practices.
 * The list works from the catalogue's own short record of a teacher, while the page asks for a
 * fuller profile and shows the short record until it arrives. The loader for those profiles is
 * made by the parent and passed in, so its cache is kept when this view is mounted afresh.
 */
import { useState } from 'react';
import { fetchPracticeTeacher, type TeacherProfile } from '~/core/api/media/practice';
import { formatNumber, type Translate, useTranslate } from '~/i18n/runtime';
import { cachedByKey } from '~/lib/async/cached';
import { useLoad } from '~/lib/async/useLoad';
import { own } from '~/lib/data/records';
import { MediaListTools } from '~/media/ui/lists/MediaListTools';
import { NearRows } from '~/media/ui/lists/MediaRow';
import { PlacePathMenu } from '~/media/ui/lists/PlacePathMenu';
import { usePlacePath } from '~/media/ui/lists/placePath';
import { MediaArt } from '~/media/ui/MediaArt';
import { useLabelledChoice } from '~/media/ui/mediaChoice';
import { initialOf } from '~/media/ui/ProfileCard';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { HeadingPage, HeadingRow, type HeadingViewProps } from './headingParts';
import { commonestChips, type Heading, headingSortLabels, nameMatches, sortHeadings } from './headings';

/** Returns a loader that asks for each teacher once. */
export const teacherProfileLoader = () => cachedByKey(async (name) => (await fetchPracticeTeacher(name)).profile).get;

type LoadTeacherProfile = ReturnType<typeof teacherProfileLoader>;

/** What a teacher's card shows of their profile. */
function profileCardFields(t: Translate, profile: TeacherProfile) {
  // `url` and `website` are separate addresses in the profile, and both may end up among the
  // links.
  const { name, photo, photo_large: photoLarge, region, description, website, url } = profile;
  // `Number` evens out figures that are missing: undefined becomes NaN and null becomes 0, and
  // neither passes the test for more than zero below.
  const counts = [
    ['media.profileFollowers', Number(profile.followers)],
    ['media.profileFreeTracks', Number(profile.free_tracks)],
    ['media.profileCourses', Number(profile.courses)],
  ] as const;
  // Figures are shortened for the locale, so in English 12,000 followers read as 12K. A count of
  // zero is dropped instead of being shown.
  const facts = counts
    .filter(([, n]) => n > 0)
    .map(([key, n]) => t(key, { n: formatNumber(n, { notation: 'compact' }) }));
  // A link whose address is missing or empty is left out, so the card has no key that leads
  // nowhere.
  const links = [
    { label: t('media.profileWebsite'), url: website },
    { label: t('media.practiceEmbed'), url },
  ].filter((link) => link.url);
  return { name, photo, photoLarge, region, description, facts, links };
}

/**
 * The "tree" order is left out, because teachers form a flat list. The three labels are shared
 * with the other heading views.
 */
const teacherSortLabels = {
  count: headingSortLabels.count,
  az: headingSortLabels.az,
  recent: headingSortLabels.recent,
};

interface TeachersViewProps extends HeadingViewProps {
  teachers: Heading[];
  loadProfile: LoadTeacherProfile;
}

function TeacherPage({
  teacher,
  catalog,
  loadProfile,
  renderRow,
  onBack,
}: TeachersViewProps & { teacher: Heading; onBack: () => void }) {
  const t = useTranslate();
  const { name, practices } = teacher;
  // Only the data is read from the load, so a profile that is slow or fails to arrive does not
  // block the page: the practices are listed either way.
  const { data: profile } = useLoad([name], () => loadProfile(name));
  // Looks for the catalogue's record under the teacher's exact name. It may be absent, which is
  // why its fields are read with `?.` below.
  const listed = own(catalog.teachers, name);
  // Adds up the plays of this teacher's practices, with a missing figure taken as 0. Plays of 3,
  // none and 4 give 7; a sum of 0 shows no text at all.
  const plays = practices.reduce((sum, practice) => sum + (practice.plays ?? 0), 0);
  return (
    <HeadingPage
      {...(profile ? profileCardFields(t, profile) : { photo: listed?.photo, region: listed?.region })}
      heading={teacher}
      more={plays > 0 && t('media.profilePlayed', { n: plays })}
      chips={commonestChips(practices.flatMap(({ style, benefit }) => [style, benefit]))}
      backLabel={t('media.practiceAllTeachers')}
      onBack={onBack}
      renderRow={renderRow}
    />
  );
}

/** The catalogue by teacher. */
export function TeachersView(props: TeachersViewProps) {
  const { catalog, teachers, now, query, setQuery, onFilterOpen } = props;
  const t = useTranslate();
  const [openName, setOpenName] = useState<string>();
  // Stored under its own name, apart from the sorts of the body and styles views, and starts with
  // the count.
  const sort = useLabelledChoice('mivora.media.practice.teacherSort', teacherSortLabels, 'count');
  // Used for the place filter as well as for the photo and region of a row, so the three agree on
  // which record belongs to a teacher.
  const recordOf = (name: string) => own(catalog.teachers, name);
  const places = usePlacePath(
    teachers.map(({ name }) => name),
    recordOf,
    'mivora.media.practice.teacherWhere',
  );

  // Searched for among all teachers, not among those shown, so a page stays open whatever the find
  // text or the place filter leaves out. A teacher who is gone from the catalogue brings the list
  // back.
  const open = teachers.find(({ name }) => name === openName);
  if (open) return <TeacherPage {...props} teacher={open} onBack={() => setOpenName(undefined)} />;

  // A teacher must pass both tests, the chosen place and the find text. Filtering keeps the order,
  // so sorting first gives the same result as sorting last.
  const shown = sortHeadings(teachers, sort.value).filter(
    (teacher) => places.matches(teacher.name) && nameMatches(teacher, query),
  );
  // The empty path means no place is chosen. The pill and the key that clears everything both use
  // it; the find text is not touched here.
  const everywhere = () => places.set([]);
  // True if a place is chosen or there is one to choose. Otherwise the filter menu would be blank,
  // so it offers a single, already chosen entry for all teachers.
  const hasPlaces = places.where !== '' || places.next.length > 0;
  return (
    <>
      <MediaListTools
        id="practice-teachers-filter"
        query={query}
        setQuery={setQuery}
        placeholder={t('media.practiceTeacherFind')}
        show={places.where || t('media.practiceAllTeachers')}
        sort={sort}
        pills={places.where ? [{ key: 'where', label: places.where, clear: everywhere }] : []}
        onClearAll={everywhere}
        filterMenu={(close) =>
          hasPlaces ? (
            <PlacePathMenu places={places} onPicked={close} />
          ) : (
            <MenuItem chosen onClick={close}>
              {t('media.practiceAllTeachers')}
            </MenuItem>
          )
        }
        onFilterOpen={onFilterOpen}
        sortMenuLabel={t('media.practiceSortHead')}
      />
      <LoadState empty={shown.length === 0} typed={query} filtered />
      <NearRows lines={shown} keyOf={({ name }) => name}>
        {(teacher) => (
          <HeadingRow
            heading={teacher}
            now={now}
            art={
              <MediaArt src={recordOf(teacher.name)?.photo} kind="person" shape="round">
                {initialOf(teacher.name)}
              </MediaArt>
            }
            more={recordOf(teacher.name)?.region}
            openLabel={t('media.practiceOpenTeacher', { name: teacher.name })}
            onOpen={() => setOpenName(teacher.name)}
          />
        )}
      </NearRows>
    </>
  );
}
