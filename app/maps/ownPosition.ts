import type { GeoJSONSourceSpecification } from 'maplibre-gl';
import { type Bbox, boundsOf } from './places';

export interface OwnPosition {
  lat: number;
  lon: number;
  /** In metres. */
  accuracy: number;
}

const metresPerDegree = 111_320;
const ringCorners = 64;

/** The circle in which the user is, as a closed line. */
function ringOf({ lat, lon, accuracy }: OwnPosition) {
  const height = accuracy / metresPerDegree;
  const width = height / Math.cos((lat * Math.PI) / 180);
  return Array.from({ length: ringCorners + 1 }, (_, at) => {
    const angle = ((at % ringCorners) / ringCorners) * 2 * Math.PI;
    return { lat: lat + height * Math.sin(angle), lon: lon + width * Math.cos(angle) };
  });
}

export const ringBounds = (position: OwnPosition) => boundsOf(ringOf(position)) as Bbox;

/** The user's place as GeoJSON: the ring, and the dot in it. */
export function ownFeatures(position?: OwnPosition): Exclude<GeoJSONSourceSpecification['data'], string> {
  const geometries = position
    ? [
        { type: 'Polygon' as const, coordinates: [ringOf(position).map(({ lat, lon }) => [lon, lat])] },
        { type: 'Point' as const, coordinates: [position.lon, position.lat] },
      ]
    : [];
  const features = geometries.map((geometry) => ({ type: 'Feature' as const, geometry, properties: {} }));
  return { type: 'FeatureCollection', features };
}

/** A device's speed in m/s as whole km/h, and as 0 for what is only an inaccurate position. None if it gives none. */
export function speedKmh(metresPerSecond: number | null): number | undefined {
  if (metresPerSecond === null || !(metresPerSecond >= 0)) return undefined;
  const kmh = metresPerSecond * 3.6;
  return kmh < 3 ? 0 : Math.round(kmh);
}
