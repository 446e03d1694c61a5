/** A movie or a show that the catalogue knows. */
export interface Title {
  /**
   * Derived from the place in its list: movies count from 101 and shows from 201, so the two
   * ranges stay apart for up to 100 movies.
   */
  id: number;
  /**
   * Decides which optional field is filled in below: `seasons` for a show, `free` for a movie.
   */
  kind: 'movie' | 'show';
  title: string;
  year: number;
  genres: string[];
  rating: number;
  overview: string;
  /** A show's episodes, by season. */
  seasons?: string[][];
  /** A movie has a copy that may be watched freely. */
  free?: boolean;
}

/**
 * Genres are one string parted by spaces, so a genre of two words needs a hyphen, as in
 * `Science-fiction`. Add new movies at the end: one put in between shifts the id of each movie
 * after it.
 */
const movies: [title: string, year: number, genres: string, rating: number, overview: string][] = [
  [
    'The Salt Ledger',
    2025,
    'Drama Mystery',
    7.9,
    'A harbour clerk finds that a ship lost forty years ago has paid its mooring fees every spring since.',
  ],
  [
    'Nine Miles of Fog',
    2024,
    'Thriller',
    7.2,
    'The last bus of the night leaves with seven passengers and arrives with eight.',
  ],
  [
    'A Spare Room in Tromvik',
    2023,
    'Comedy Romance',
    7.5,
    'Two strangers have booked the same cabin for the whole polar night, and neither will leave.',
  ],
  [
    'Paper Herons',
    2022,
    'Animation Family',
    8.3,
    'A girl folds her late grandfather’s letters into birds, which set out to deliver themselves.',
  ],
  [
    'The Quiet Orbit',
    2026,
    'Science-fiction Drama',
    8.0,
    'The caretaker of an empty space station starts to answer its mail.',
  ],
  [
    'Second Breakfast Club',
    2019,
    'Comedy',
    6.6,
    'Four retired postmen plan to steal back the café where they have met since 1981.',
  ],
  ['Under the Weir', 2014, 'Mystery Thriller', 7.1, 'A dry summer uncovers a drowned village, and one house too many.'],
  [
    'What the Bees Knew',
    2021,
    'Documentary',
    8.1,
    'A year on a rooftop, told through the notebooks of three beekeepers.',
  ],
  [
    'Last Tram to Verdal',
    1997,
    'Drama Romance',
    7.7,
    'On the line’s final night, a driver makes one stop that is not in the timetable.',
  ],
  ['Copper and Rain', 2008, 'Drama', 6.9, 'Two sisters inherit a bell foundry and a debt.'],
  [
    'The Lamplighter’s Wager',
    1926,
    'Comedy',
    7.6,
    'He bets that he can light the whole town before the mayor has finished his speech.',
  ],
  [
    'Storm over Gull Rock',
    1948,
    'Mystery Drama',
    7.0,
    'Three keepers, one lighthouse, and a log written in a fourth hand.',
  ],
];

/**
 * Each string in the last field is one season, with its episodes parted by a comma and a space, so
 * an episode's name cannot contain that pair. The order sets the ids here too.
 */
const shows: [title: string, year: number, genres: string, rating: number, overview: string, seasons: string[]][] = [
  [
    'Slack Water',
    2023,
    'Mystery Drama',
    8.4,
    'A river pilot helps the police with whatever the tide brings in.',
    ['Ebb, The Dredger, Neap, Flotsam, High Water', 'The New Chart, Dead Reckoning, Sandbar, Spring Tide'],
  ],
  [
    'The Allotment',
    2021,
    'Comedy',
    7.8,
    'Twelve plots, one water tap and a committee.',
    ['Waiting List, Slugs, The Marrow, Frost', 'Any Other Business, Bonfire, The Shed'],
  ],
  [
    'Relay Station K',
    2025,
    'Science-fiction Thriller',
    8.1,
    'Messages from Earth take nine years to arrive. This one took four minutes.',
    ['Carrier, Noise Floor, Echo, Handshake, Silence'],
  ],
  [
    'Small Kitchens',
    2024,
    'Documentary',
    7.6,
    'Cooks who feed hundreds from a few square metres.',
    ['The Ferry, The Night Train, The Mountain Hut'],
  ],
  [
    'House of Wrens',
    2018,
    'Drama Family',
    7.3,
    'Three generations try to run a seaside hotel.',
    ['Low Season, The Inspector, Full Board'],
  ],
];

/**
 * Turns the compact rows into full titles, with all movies before all shows. The twelve movies get
 * the ids 101 to 112 and the five shows 201 to 205.
 */
export const sampleTitles: Title[] = [
  ...movies.map(([title, year, genres, rating, overview], at): Title => {
    // The year alone decides `free`: the movies from 1926 and 1948 get true, and the rest get an
    // explicit false.
    return { id: 101 + at, kind: 'movie', title, year, genres: genres.split(' '), rating, overview, free: year < 1950 };
  }),
  ...shows.map(([title, year, genres, rating, overview, episodes], at): Title => {
    // Gives one array for each season: `Slack Water` becomes two, with five and four episodes.
    const seasons = episodes.map((names) => names.split(', '));
    // `free` is left out, so it is undefined for a show, not false.
    return { id: 201 + at, kind: 'show', title, year, genres: genres.split(' '), rating, overview, seasons };
  }),
];

/**
 * Two rows spread into one flat list of twelve names; the split has no meaning for the data.
 */
export const samplePeople = [
  ...['Maren Oskdal', 'Tobias Quill', 'Ines Varrow', 'Dele Akinmoor', 'Ruth Halloway', 'Pavel Dorne'],
  ...['Yuna Marsk', 'Colm Breddy', 'Asha Lindqvar', 'Henrik Voll', 'Noor Estwick', 'Greta Sunnmark'],
];

/**
 * Ten names against twelve people, so the two lists do not pair up one to one by position.
 */
export const sampleCharacters = [
  'Edda',
  'Mr Pike',
  'Signe',
  'The pilot',
  'Aunt Bea',
  'Jonas',
  'Mika',
  'Constable Orr',
  'Lil',
  'The ferryman',
];
export const sampleJobs = ['Director', 'Writer'];

/**
 * Each `genre` is spelled exactly as in the titles above, where it matches at least one of them.
 * The first list is marked `mine` and has no `likes`; the other two have `likes` and no `mine`.
 */
export const sampleLists = [
  { id: 1, name: 'Rainy Sunday films', user: 'you', mine: true, genre: 'Comedy' },
  { id: 2, name: 'Mysteries by the sea', user: 'harbourlight', likes: 1_240, genre: 'Mystery' },
  { id: 3, name: 'Slow, quiet and worth it', user: 'mothlamp', likes: 312, genre: 'Drama' },
];

export const sampleServices = ['Lantern', 'Northreel', 'Kino Kiosk'];
