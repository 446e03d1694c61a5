/*
 * Supplies the made-up songs and the mix that fill the player, with the functions that build such
 * tracks. An address follows from the title alone, so other code can name a song and arrive at the
 * same address. Only the first eleven plain letters and digits count: "Night Ferry" gives
 * "NightFerry_", and titles that agree that far would share an address.
 */
import type { Track } from './TrackQueue';

/** A made-up video address that is always the same for a title. */
export const videoUri = (title: string) =>
  `yt:https://www.youtube.com/watch?v=${title
    .replace(/[^A-Za-z0-9]/g, '')
    .padEnd(11, '_')
    .slice(0, 11)}`;

/**
 * `more` is spread last, so it can replace the fields set before it, even the address.
 */
export const songTrack = (song: string, artist: string, seconds = 215, more: Partial<Track> = {}): Track => ({
  uri: videoUri(song),
  title: `${artist} – ${song} (Official Audio)`,
  song,
  artist,
  seconds,
  ...more,
});

const album = (artist: string, name: string, genre: string, songs: Record<string, number>) =>
  Object.entries(songs).map(([song, seconds]) => songTrack(song, artist, seconds, { album: name, genre }));

/**
 * The order matters, as the samples queue the first three and like some by index.
 */
export const sampleSongs: Track[] = [
  ...album('The Harbour Lights', 'Low Water', 'Folk', {
    'Night Ferry': 254,
    'Slack Tide': 198,
    'Salt on the Sill': 231,
  }),
  ...album('Åsa Lindqvist', 'Norrsken', 'Jazz', { 'Blue Hour': 312, 'First Snow in Umeå': 276 }),
  ...album('Marlow & Finch', 'Paper Boats', 'Indie', { 'Paper Boats': 187, 'Kitchen Radio': 204 }),
  ...album('Okoro Trio', 'Lagoon', 'Jazz', { 'Third Mainland': 365, Harmattan: 289 }),
  ...album('Tidepool', 'Drift', 'Ambient', { 'Kelp Forest': 421, Undertow: 338 }),
  ...album('Inês Barreto', 'Maré Alta', 'Fado', { 'Rua da Saudade': 222 }),
  songTrack('Rehearsal, Take Two', 'Boathouse Choir', 164, { art: '' }),
];

/**
 * Chapters must be in rising order of `start`, because the last one already begun counts as
 * playing: at 600 seconds that is "Harmattan".
 */
export const sampleMixes: Track[] = [
  {
    uri: videoUri('Sunday Morning Mix'),
    title: 'Sunday Morning on the Estuary | slow jazz and folk mix',
    seconds: 1_560,
    chapters: [
      { title: 'Blue Hour', artist: 'Åsa Lindqvist', start: 0 },
      { title: 'Slack Tide', artist: 'The Harbour Lights', start: 312 },
      { title: 'Harmattan', artist: 'Okoro Trio', start: 510 },
      { title: 'Kelp Forest', artist: 'Tidepool', start: 799 },
      { title: 'Undertow', artist: 'Tidepool', start: 1_220 },
    ],
  },
];
