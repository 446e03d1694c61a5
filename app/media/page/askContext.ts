/*
 * Puts into words what plays, for two readers. `contextLine` gives an agent an English sentence
 * built by `playerLine`, while `playerSummary` gives the page's summary in the user's language.
 * Both go by the positioned track first and turn to the radio only without one. `askSubject`
 * reduces the same state and the tab to a single subject.
 */
import type { MusicState } from '~/core/api/media/music';
import { formatPlayTime } from '~/i18n/formatClock';
import type { Translate } from '~/i18n/runtime';
import { isPaused, outputLabel, type Playback, positioned, positionText } from '~/media/player/playback';
import { joinSummary } from '~/shell/ask/pageInView';
import type { MediaTab, WatchKind } from './tabNames';

// These texts are read by an agent, so they are English in every language.
const listNames = {
  practice: 'Practice',
  chats: 'Chats (replies read aloud)',
  tv: 'Shows (Trakt)',
  movie: 'Movies (Trakt)',
  music: 'Music',
  book: 'Books',
  podcast: 'Podcasts',
};

/**
 * The lead goes away together with an empty or missing text, so no stray comma or "of" is left in
 * the sentence.
 */
const after = (lead: string, text: string | undefined) => (text ? lead + text : '');

function playerLine(playback: Playback, position: number | undefined): string {
  const { data } = playback;
  const now = positioned(data);
  if (!now && !data?.radio?.on) return "(From Mivora's Media tab; nothing is playing.)";
  if (!now) {
    const station = after(': ', data?.radio?.current?.title);
    return `(From Mivora's Media tab; the radio is on${station}, its player not read just now.)`;
  }
  const title = now.title || now.uri;
  // Each fact brings its own separator, so they are joined with nothing between them. A duration
  // of 0 is treated as unknown, and the address is left out when it already stands as the title.
  const facts = [
    after(' — track: ', now.chapter),
    after(', at ', formatPlayTime(position)),
    after(' of ', formatPlayTime(now.dur_ms || undefined)),
    now.uri && now.uri !== title ? ` (${now.uri})` : '',
    after(', on ', outputLabel(data?.where)),
  ];
  return `(From Mivora's Media tab. ${isPaused(playback) ? 'Paused' : 'Playing'}: ${title}${facts.join('')}.)`;
}

/** Tells an agent what plays, and from which list the user asks. */
export function contextLine(playback: Playback, position: number | undefined, tab: MediaTab, watchKind: WatchKind) {
  const line = playerLine(playback, position);
  // The watch tab has no name of its own in the table, so its kind is looked up instead: 'watch'
  // with 'movie' ends in "(Asked from its Movies (Trakt) list.)".
  return tab === 'now' ? line : `${line} (Asked from its ${listNames[tab === 'watch' ? watchKind : tab]} list.)`;
}

/** What a question from a tab is about. */
export function askSubject(tab: MediaTab, data: MusicState | undefined) {
  // A library tab such as 'book' is its own subject. From the Now, chats and watch tabs the
  // question is about what plays, or about music in general when nothing does.
  if (tab !== 'now' && tab !== 'chats' && tab !== 'watch') return tab;
  return positioned(data) || data?.radio?.on ? 'now' : 'music';
}

/** What plays and where, for the page's summary. */
export function playerSummary(t: Translate, playback: Playback, position: number | undefined): string {
  const { data } = playback;
  const now = positioned(data);
  const where = outputLabel(data?.where);
  const playing = now
    ? [now.title || now.uri, now.chapter, positionText(position, now.dur_ms), isPaused(playback) && t('media.paused')]
    : [data?.radio?.on && data.radio.current?.title];
  return joinSummary(...playing, where && t('media.playsOn', { where }));
}
