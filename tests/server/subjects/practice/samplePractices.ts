/*
 * Supplies the made-up practices, styles, teachers, feeds and search results that fill the
 * practice subject. The lists refer to each other by plain text: a practice's `teacher` is a key
 * of the teachers, its `show` is a feed's title, and its style path follows the names in the style
 * tree. A name changed in one list has to be changed in the others as well.
 */
import type { Json } from '../../http/answers';

/**
 * Extending `Json` lets practices carry fields that are not declared here, such as `benefit`,
 * `folders` and `published`.
 */
export interface Practice extends Json {
  id: string;
  title: string;
  /**
   * 'embed' practices get a widget address and are not loaded into the player, and 'made' ones
   * have no cover.
   */
  source: 'made' | 'youtube' | 'file' | 'podcast' | 'embed';
  teacher?: string;
  /**
   * The title of the feed that it came from. Removing that feed removes the practices with this
   * `show`.
   */
  show?: string;
  duration_s?: number;
  plays?: number;
  /**
   * In seconds, unlike `ready_at`.
   */
  last_played?: number;
  /**
   * From the broadest style to the narrowest.
   */
  style_path?: string[];
  /** The style that the user has chosen in place of `style_path`. */
  chosen_path?: string[];
  youtube_id?: string;
  video?: string;
  /** When its video can be kept, in ms; absent until it is asked for. */
  ready_at?: number;
}

/**
 * A style without children gets an empty array, so code that walks the tree need not check for a
 * missing one.
 */
const node = (name: string, ...children: Json[]): Json => ({ name, children });

export const sampleStyles = [
  node('Meditation', node('Body scan'), node('Loving kindness'), node('Sleep')),
  node('Yoga', node('Yin'), node('Flow', node('Slow flow'), node('Power'))),
  node('Breathwork'),
  node('Qigong'),
];

export const sampleTeachers = {
  'Liv Aldersund': { region: 'Bergen, Norway', country: 'Norway', state: 'Vestland', city: 'Bergen' },
  'Tomas Reyl': { region: 'Porto, Portugal', country: 'Portugal', state: 'Norte', city: 'Porto' },
  'Anouk Meris': { region: 'Tromsø, Norway', country: 'Norway', state: 'Troms', city: 'Tromsø' },
};

/**
 * The first feed has two episodes among the sample practices and the second has none.
 */
export const sampleFeeds = [
  { url: 'https://stillwater.example/feed.xml', title: 'Still Water' },
  { url: 'https://tenbreaths.example/feed.xml', title: 'Ten Breaths' },
];

/**
 * Built on each call, so the times count back from now and the caller may change the practices
 * freely, as `play`, `style` and `keep` do.
 */
export function samplePractices(): Practice[] {
  // In seconds; 0.2 days is 17,280 s, or 4.8 hours ago.
  const daysAgo = (days: number) => Date.now() / 1_000 - days * 86_400;
  const played = (plays: number, days: number) => ({ plays, last_played: daysAgo(days) });
  // Derives the plain fields from the title and the minutes. "Yin for tight hips" with 32 minutes
  // gets the id `yin-for-tight-hips`, a length of 32 × 60 + 18 = 1,938 s, as the title has 18
  // characters, and counts as added 32 days ago. `more` is spread last, so it can override any of
  // these.
  const practice = (
    source: Practice['source'],
    title: string,
    minutes: number,
    style: string,
    more: Json,
  ): Practice => ({
    id: title.toLowerCase().replace(/\W+/g, '-'),
    source,
    title,
    duration_s: minutes * 60 + (title.length % 50),
    style_path: style ? style.split('/') : [],
    added: daysAgo(minutes),
    ...more,
  });
  // The remaining arguments become the body areas, spelled as in `body_areas` of the catalogue.
  // The practice's id stays the slug of its title, so `discover` has to compare `youtube_id` to
  // see whether a video is saved.
  const video = (youtube_id: string, teacher: string, ...body: string[]) => ({
    youtube_id,
    teacher,
    body,
    video: 'link',
  });
  // Each source occurs at least once, and some practices have never been played.
  return [
    practice('made', 'Ten minutes before a hard call', 10, 'Meditation', { benefit: 'Focus', ...played(6, 0.2) }),
    practice('made', 'Falling asleep on the night ferry', 24, 'Meditation/Sleep', {
      benefit: 'Sleep',
      ...played(11, 1),
    }),
    practice('youtube', 'Yin for tight hips', 32, 'Yoga/Yin', {
      ...video('yinHips0001', 'Liv Aldersund', 'Hips', 'Lower back'),
      ...played(4, 3),
    }),
    practice('youtube', 'Slow morning flow', 18, 'Yoga/Flow/Slow flow', {
      ...video('slowFlow002', 'Liv Aldersund', 'Shoulders', 'Hips'),
      benefit: 'Energy',
    }),
    practice('youtube', 'Neck release at the desk', 7, 'Yoga', {
      ...video('neckDesk003', 'Tomas Reyl', 'Neck', 'Shoulders'),
      ...played(9, 2),
    }),
    practice('file', 'Eight brocades in the garden', 21, 'Qigong', {
      video: 'file',
      folders: ['Mornings'],
      body: ['Knees'],
    }),
    practice('podcast', 'A body scan for grey days', 15, 'Meditation/Body scan', {
      show: 'Still Water',
      published: '2026-12-14',
    }),
    practice('podcast', 'Counting the out-breath', 9, 'Breathwork', {
      show: 'Still Water',
      published: '2026-12-07',
      ...played(1, 12),
    }),
    practice('embed', 'Kindness for a tired mind', 13, 'Meditation/Loving kindness', {
      teacher: 'Anouk Meris',
      page: 'https://quiet.example/kindness',
    }),
  ];
}

/** What a search of the video site can find. */
export const sampleFinds = [
  {
    youtube_id: 'yinBack0004',
    title: 'Yin yoga for the lower back',
    channel: 'Liv Aldersund',
    duration_s: 1_680,
    style: 'Yoga',
  },
  { youtube_id: 'yogaRun0005', title: 'Yoga after a long run', channel: 'Tomas Reyl', duration_s: 900, style: 'Yoga' },
  {
    youtube_id: 'bodyScan006',
    title: 'Body scan by the sea',
    channel: 'Anouk Meris',
    duration_s: 1_200,
    style: 'Meditation',
  },
  {
    youtube_id: 'boxBreath07',
    title: 'Box breathing, five minutes',
    channel: 'Ten Breaths',
    duration_s: 300,
    style: 'Breathwork',
  },
];
