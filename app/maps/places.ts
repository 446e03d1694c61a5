import type { GeoJSONSourceSpecification } from 'maplibre-gl';
import type { MessagePlace } from '~/core/thread/messageTypes';

export type MapPoint = MessagePlace['points'][number];
export type Bbox = [minLon: number, minLat: number, maxLon: number, maxLat: number];

export const pointsOf = (places: MessagePlace[]) => places.flatMap(({ points }) => points);

/** The smallest box around the points; none for no points. */
export function boundsOf(points: Pick<MapPoint, 'lat' | 'lon'>[]): Bbox | undefined {
  if (!points.length) return undefined;
  const lons = points.map(({ lon }) => lon);
  const lats = points.map(({ lat }) => lat);
  return [Math.min(...lons), Math.min(...lats), Math.max(...lons), Math.max(...lats)];
}

/** A box as its south-west and north-east corners, for fitting a map. */
export const bboxToBounds = ([west, south, east, north]: Bbox): [[number, number], [number, number]] => [
  [west, south],
  [east, north],
];

/** The one point that directions could lead to: the end of a lone route, or a lone place. */
export function destinationOf([place, ...others]: MessagePlace[]): MapPoint | undefined {
  if (!place || others.length) return undefined;
  return place.kind === 'route' || place.points.length === 1 ? place.points.at(-1) : undefined;
}

const position = ({ lon, lat }: MapPoint) => [lon, lat];

/** The places as GeoJSON: a line for each route, and a titled point for each point. */
export function placeFeatures(places: MessagePlace[]): GeoJSONSourceSpecification['data'] {
  const feature = <Geometry>(geometry: Geometry, properties = {}) => ({
    type: 'Feature' as const,
    geometry,
    properties,
  });
  const features = places.flatMap(({ kind, points }) => [
    ...(kind === 'route' ? [feature({ type: 'LineString' as const, coordinates: points.map(position) })] : []),
    ...points.map((point) => feature({ type: 'Point' as const, coordinates: position(point) }, { title: point.name })),
  ]);
  return { type: 'FeatureCollection', features };
}
