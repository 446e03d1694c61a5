import { useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { own } from '~/lib/data/records';
import { ChoiceItems, practiceStorageKey, useLabelledChoice } from '~/media/practice/labelledChoice';
import { PlacePathMenu } from '~/media/sheets/places/PlacePathMenu';
import { usePlacePath } from '~/media/sheets/places/placePath';
import { initialOf } from '~/media/sheets/profile/ProfilePhoto';
import { MediaListTools } from '~/media/ui/lists/MediaListTools';
import { MediaArt } from '~/media/ui/MediaArt';
import { NearRows } from '~/media/ui/rows/NearRows';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { HeadingPage, HeadingRow, type HeadingViewProps } from './headingParts';
import { commonestChips, type Heading, headingSortLabels, nameMatches, sortHeadings } from './headings';
import { type LoadTeacherProfile, profileCardFields } from './teacherProfiles';

const sortLabels = { count: headingSortLabels.count, az: headingSortLabels.az, recent: headingSortLabels.recent };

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
  const { data: profile } = useLoad([name], (signal) => loadProfile(name, signal));
  const listed = own(catalog.teachers, name);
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
  const sort = useLabelledChoice('teacherSort', sortLabels, 'count');
  const recordOf = (name: string) => own(catalog.teachers, name);
  const places = usePlacePath(
    teachers.map(({ name }) => name),
    recordOf,
    practiceStorageKey('teacherWhere'),
  );

  const open = teachers.find(({ name }) => name === openName);
  if (open) return <TeacherPage {...props} teacher={open} onBack={() => setOpenName(undefined)} />;

  const shown = sortHeadings(teachers, sort.value).filter(
    (teacher) => places.matches(teacher.name) && nameMatches(teacher, query),
  );
  const everywhere = () => places.set([]);
  const hasPlaces = places.where !== '' || places.next.length > 0;
  return (
    <>
      <MediaListTools
        id="practice-teachers-filter"
        query={query}
        setQuery={setQuery}
        placeholder={t('media.practiceTeacherFind')}
        show={places.where || t('media.practiceAllTeachers')}
        sort={sort.label}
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
        sortMenu={(close) => <ChoiceItems of={sort} close={close} />}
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
