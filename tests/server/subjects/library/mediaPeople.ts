/*
 * Tells where artists and authors are from and gives a made-up profile for those it knows. Both
 * routes read one map of places, which the samples fill; it decides who is known, while pictures
 * and descriptions are derived from the name.
 */
import { get } from '../../http/route';
import { defineSubject } from '../../subject';
import { coverUrl } from '../music/musicState';

/**
 * Runs from the largest area to the smallest, so a city can't be given without a state.
 */
type Place = [country: string, state?: string, city?: string];

const samplePlaces: Record<string, Place> = {
  'The Harbour Lights': ['United Kingdom', 'Cornwall', 'Falmouth'],
  'Marlow & Finch': ['United Kingdom', 'Scotland', 'Glasgow'],
  Tidepool: ['United Kingdom', 'Cornwall', 'Penzance'],
  'Åsa Lindqvist': ['Sweden', 'Västerbotten', 'Umeå'],
  'Okoro Trio': ['Nigeria', 'Lagos'],
  'Inês Barreto': ['Portugal'],
  'Morwenna Hale': ['United Kingdom', 'Cornwall', 'Truro'],
  'Jonas Ekberg': ['Sweden', 'Gotland', 'Visby'],
  'Slack Water': ['Ireland', 'Munster', 'Cork'],
};

const description = (name: string) =>
  `${name} began in borrowed rooms by the water, with more ideas than equipment. Word spread slowly, one harbour town after another, until a winter of small halls sold out. The newer work is quieter and takes its time, and is best heard on a long walk or a late ferry.`;

/** Where artists, authors and shows are from, and their profiles. */
export const mediaPeople = defineSubject({
  state: () => ({ places: new Map<string, Place>() }),
  // The routes hold on to this map itself, so places must be added to it; a new map put into the
  // state would go unseen.
  routes: ({ places }, server) => [
    get('/media/people', ({ query }) => {
      // Takes repeated `name` parameters. Names without a place are left out of the answer.
      const known = [...places].filter(([name]) => query.getAll('name').includes(name));
      const described = known.map(([name, [country, state, city]]) => [
        name,
        { country, state, city, photo: coverUrl(server, name) },
      ]);
      return { places: Object.fromEntries(described) };
    }),
    get('/media/person', ({ query }) => {
      const name = query.get('name') ?? '';
      const profile = {
        ...{ name, photo: coverUrl(server, name), description: description(name), facts: ['Active since 2014'] },
        region: places.get(name)?.toReversed().join(', '),
        links: [{ label: 'Website', url: 'https://people.example/' }],
      };
      // The profile is built even for an unknown name, hence the `?.` above, but is not sent.
      return places.has(name) ? { profile } : {};
    }),
  ],
  samples({ places }) {
    for (const [name, place] of Object.entries(samplePlaces)) places.set(name, place);
  },
});
