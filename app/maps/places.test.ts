/*
 * Checks the calculations behind the maps on plain values, without drawing a map. Two sample
 * points feed the tests of destinations, map features and links; label sizes, the accuracy ring
 * and speeds bring their own numbers.
 */
import { expect, test } from 'vitest';
import { scaleTextSize } from './mapStyle';
import { ringBounds, speedKmh } from './ownPosition';
import { destinationOf, directionsLink, placeFeatures, placesLink, readMapQuery } from './places';

/**
 * The ampersand would split the query if a link left the name unescaped.
 */
const a = { lat: 60.1, lon: 5.2, name: 'Quay & pier' };
const b = { lat: -1, lon: 7, name: '' };
const route = { kind: 'route', points: [a, b] };
const placesOf = (...points: (typeof a)[]) => ({ kind: 'places', points });

// `toBe` compares identity, so the destination has to be the very point passed in, not a copy.
test.each([
  ['a route', [route], b],
  ['one place', [placesOf(a)], a],
  ['a set of places', [placesOf(a, b)], undefined],
  ['two separate places', [placesOf(a), placesOf(b)], undefined],
])('the destination of %s', (_, places, destination) => expect(destinationOf(places)).toBe(destination));

test('only a route gets a line, longitude first', () => {
  expect(placeFeatures([route, placesOf(a)])).toMatchObject({
    features: [
      {
        geometry: {
          type: 'LineString',
          coordinates: [
            [5.2, 60.1],
            [7, -1],
          ],
        },
      },
      { properties: { title: a.name } },
      { geometry: { coordinates: [7, -1] } },
      { geometry: { type: 'Point' } },
    ],
  });
});

// Latitude 91 is beyond 90, and one unreadable edge drops the whole box. `toEqual` disregards keys
// that are undefined.
test('the map screen reads the card’s links, and ignores coordinates off the globe', () => {
  const read = (link: string) => readMapQuery(link.slice('/maps'.length));
  expect(read(directionsLink(a)).to).toEqual(a);
  expect(read(placesLink('a&b', [5.2, -1, 7, 60.1]))).toEqual({ thread: 'a&b', fit: [5.2, -1, 7, 60.1] });
  expect(read('/maps?to=91,0&fit=1,2,x,4')).toEqual({ thread: '' });
});

// In `interpolate` the outputs start at index 4, in `step` at index 2, and then every second item
// is one.
test.each([
  [10, 20],
  [
    ['interpolate', ['linear'], ['zoom'], 4, 10, 8, 12],
    ['interpolate', ['linear'], ['zoom'], 4, 20, 8, 24],
  ],
  [
    ['step', ['zoom'], 10, 8, ['get', 'size']],
    ['step', ['zoom'], 20, 8, ['*', ['get', 'size'], 2]],
  ],
])('label size %j doubles with its zoom stops unchanged', (size, doubled) =>
  expect(scaleTextSize(size, 2)).toEqual(doubled),
);

// At 60° a degree of longitude is half as long as one of latitude, hence the halved width.
test('the ring around the user is as wide as it is high', () => {
  const [west, south, east, north] = ringBounds({ lat: 60, lon: 5, accuracy: 1_000 });
  const metres = (degrees: number) => Math.round((degrees * 40_075) / 360) * 1_000;
  expect([metres(north - south), metres((east - west) / 2)]).toEqual([2_000, 2_000]);
});

// 0.8 m/s is 2.88 km/h, below the threshold of 3, so it counts as standing still; 0.84 gives 3.02.
test.each([
  [null, undefined],
  [-1, undefined],
  [0.8, 0],
  [0.84, 3],
  [13.8, 50],
])('%s m/s shows as %s km/h', (speed, kmh) => expect(speedKmh(speed)).toBe(kmh));
