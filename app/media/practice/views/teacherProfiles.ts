/*
 * Loads teachers' profiles through a cache that lives as long as one loader, and turns a profile
 * into the texts and links of a card.
 */
import { fetchPracticeTeacher, type TeacherProfile } from '~/core/api/media/practice';
import { formatNumber, type Translate } from '~/i18n/runtime';

/** Returns a loader that asks for each teacher once. A profile that failed to load counts as none. */
export function teacherProfileLoader() {
  const known = new Map<string, TeacherProfile | undefined>();
  return async (name: string, signal: AbortSignal) => {
    // Tests `has`, as a stored undefined is an answer too: a teacher without a profile is not
    // asked for again.
    if (known.has(name)) return known.get(name);
    const answer = await fetchPracticeTeacher(name, signal).catch(() => undefined);
    // An aborted request also ends in the catch above. Storing its undefined would mark the
    // teacher as having no profile for the loader's whole life.
    if (!signal.aborted) known.set(name, answer?.profile);
    return answer?.profile;
  };
}

export type LoadTeacherProfile = ReturnType<typeof teacherProfileLoader>;

/** What a teacher's card shows of their profile. */
export function profileCardFields(t: Translate, profile: TeacherProfile) {
  const { name, photo, photo_large: photoLarge, region, description, website, url } = profile;
  const counts = [
    ['media.profileFollowers', Number(profile.followers)],
    ['media.profileFreeTracks', Number(profile.free_tracks)],
    ['media.profileCourses', Number(profile.courses)],
  ] as const;
  // A missing count becomes NaN, which fails `n > 0` just as zero does.
  const facts = counts
    .filter(([, n]) => n > 0)
    .map(([key, n]) => t(key, { n: formatNumber(n, { notation: 'compact' }) }));
  const links = [
    { label: t('media.profileWebsite'), url: website },
    { label: t('media.practiceEmbed'), url },
  ].filter((link) => link.url);
  return { name, photo, photoLarge, region, description, facts, links };
}
