import type { WatchItem } from '~/core/api/media/watch';
import type { WatchPersonPage } from '~/core/api/media/watchTitles';
import type { Translate } from '~/i18n/runtime';
import { cut, dotted, searchTest } from '~/lib/text';
import { catalogDate } from '~/media/ui/times';

const parts = [
  ['movies', 'cast', 'media.watchMovies', 'media.watchActing'],
  ['shows', 'cast', 'media.watchShows', 'media.watchActing'],
  ['movies', 'crew', 'media.watchMovies', 'media.watchCrew'],
  ['shows', 'crew', 'media.watchShows', 'media.watchCrew'],
] as const;

/** A person's work under its four headings, narrowed to the credits whose title, role or year holds the text. */
export function creditParts(t: Translate, page: WatchPersonPage, query: string) {
  const isWanted = searchTest(query);
  const matches = ({ title, role, year }: WatchItem) => isWanted(title, role, `${year ?? ''}`);
  return parts.map(([kind, work, kindLabel, workLabel]) => ({
    heading: dotted(t(kindLabel), t(workLabel)),
    credits: page[kind][work].filter(matches),
  }));
}

export const personFacts = (t: Translate, person: NonNullable<WatchPersonPage['person']>) =>
  dotted(
    person.known_for,
    person.birthday && t('media.watchPersonBorn', { when: catalogDate(person.birthday) }),
    person.death && t('media.watchPersonDied', { when: catalogDate(person.death) }),
    person.birthplace,
  );

/** The beginning of a biography. One that would lose only a few words stays whole. */
export const foldedBiography = (text: string) => (text.length >= 260 ? `${cut(text, 240)}…` : text);
