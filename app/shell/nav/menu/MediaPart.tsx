/*
 * Builds the media entry of the menu: a section link with a fold button and, while unfolded, the
 * now-playing row and buttons for the media lists. Whether it is unfolded comes from
 * `useMenuPart`, which keeps the choice on the device. Each press goes through the `navigation`
 * passed in; the buttons inside the fold add a `tab`, while the section link sends none.
 */
import { ChevronRight, Music, Pause, Play } from 'lucide-react';
import { nowPlayingShown, nowPlayingWords, useMusicPoll } from '~/core/api/media/nowPlaying';
import { useFeature } from '~/core/net/features/featureHooks';
import { formatLocale, type TextKey, useTranslate } from '~/i18n/runtime';
import type { Section } from '~/shell/nav/sections';
import { FoldKey, SectionTab, useMenuPart } from './menuParts';
import type { SectionNavigation } from './useSectionNavigation';

/** The lists of the media page that the menu leads to. */
const mediaTabs = ['now', 'music', 'podcast', 'book', 'practice', 'watch', 'movies', 'shows'] as const;
type MediaTab = (typeof mediaTabs)[number];

const mediaTabLabels: Record<MediaTab, TextKey> = {
  now: 'media.title',
  music: 'media.kindMusic',
  podcast: 'media.kindPodcasts',
  book: 'media.kindBooks',
  practice: 'media.practice',
  watch: 'media.watch',
  movies: 'media.watchMovies',
  shows: 'media.watchShows',
};

/** The tabs that belong to Watch. */
const watchTabs = ['watch', 'movies', 'shows'] as const satisfies MediaTab[];

/** The now-playing row, which opens the player. */
function NowRow({ onPick }: { onPick: () => void }) {
  const t = useTranslate();
  const [music] = useMusicPoll(useFeature('music'));
  // `music` may be undefined, and then `now` is too; the row still renders, with the plain title
  // and the note icon.
  const now = music?.data.now;
  const shown = nowPlayingShown(now);
  // The icon shows the state and not an action: paused media gets Pause, playing media gets Play,
  // and with nothing to show it is Music without a fill.
  const Mark = shown ? (now.paused ? Pause : Play) : Music;
  return (
    <button type="button" className="menu-now" data-testid="menu-now-row" onClick={onPick}>
      <Mark className="menu-now-mark" size="1em" fill={shown ? 'currentColor' : 'none'} aria-hidden />
      <span>{t('media.title')}</span>
      {shown && <span className="menu-now-words">{nowPlayingWords(now)}</span>}
      <span className="menu-now-end" aria-hidden="true">
        <ChevronRight size="1em" aria-hidden />
      </span>
    </button>
  );
}

interface MediaPartProps {
  current?: Section;
  navigation: SectionNavigation;
}

/** The menu's media section: its link, what is playing, and the lists. */
export function MediaPart({ current, navigation }: MediaPartProps) {
  const t = useTranslate();
  const [unfolded, toggle] = useMenuPart('media');
  const canWatch = useFeature('watch');
  // `compare` can be taken off the collator because its getter returns a function already bound to
  // it.
  const { compare } = new Intl.Collator(formatLocale());
  // `now` has its own row and the Watch tabs have their own line, so four tabs remain: music,
  // podcast, book and practice. They are sorted by translated label, so their order can differ
  // between languages. `filter` returns a new array, which keeps `sort` from reordering
  // `mediaTabs`.
  const lists = mediaTabs
    .filter((tab) => tab !== 'now' && !watchTabs.some((own) => own === tab))
    .sort((one, other) => compare(t(mediaTabLabels[one]), t(mediaTabLabels[other])));

  // Used for both lines of buttons. The Watch line keeps the order of `watchTabs`, so that
  // `movies` and `shows`, styled as sub-tabs, follow `watch`.
  const key = (tab: MediaTab) => (
    <button
      key={tab}
      type="button"
      className={tab === 'movies' || tab === 'shows' ? 'pill menu-sub-tab' : 'pill'}
      onClick={() => navigation.toSection('media', { tab })}
    >
      {t(mediaTabLabels[tab])}
    </button>
  );
  return (
    <li>
      <div className="menu-row">
        <SectionTab section="media" current={current} onPick={() => navigation.toSection('media')} />
        <FoldKey name={t('nav.media')} unfolded={unfolded} onToggle={toggle} testId="menu-media-fold" />
      </div>
      {unfolded && (
        <fieldset className="menu-media" aria-label={t('media.sections')}>
          <NowRow onPick={() => navigation.toSection('media', { tab: 'now' })} />
          <div className="menu-line">{lists.map(key)}</div>
          {canWatch && (
            <div className="menu-line" data-testid="menu-watch-line">
              {watchTabs.map(key)}
            </div>
          )}
        </fieldset>
      )}
    </li>
  );
}
