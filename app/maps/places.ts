import type { GeoJSONSourceSpecification } from 'maplibre-gl';
import type { MessagePlace } from '~/core/model/messageTypes';
import { addressPart } from '~/lib/text';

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

/** A box as it stands in a link. */
export const fitText = (bounds: Bbox) => bounds.map((edge) => edge.toFixed(5)).join(',');

/** The map screen on the places of a message. */
export const placesLink = (session: string, bounds: Bbox) =>
  `/maps?thread=${addressPart(session)}&fit=${fitText(bounds)}`;

/** The map screen on one destination. */
export const directionsLink = ({ lat, lon, name }: MapPoint) =>
  `/maps?to=${lat.toFixed(6)},${lon.toFixed(6)}&toName=${addressPart(name)}`;

interface MapQuery {
  thread: string;
  fit?: Bbox;
  to?: MapPoint;
}

const numbersOf = (text: string | null) => text?.split(',').map(Number.parseFloat) ?? [];
const isWithin = (limit: number, degrees?: number): degrees is number => Math.abs(degrees ?? Number.NaN) <= limit;

/** Reads the query of such a link. Coordinates that are not on the globe are left out. */
export function readMapQuery(search: string): MapQuery {
  const query = new URLSearchParams(search);
  const [west, south, east, north] = numbersOf(query.get('fit'));
  const [lat, lon] = numbersOf(query.get('to'));
  const fits = isWithin(180, west) && isWithin(90, south) && isWithin(180, east) && isWithin(90, north);
  return {
    thread: query.get('thread') ?? '',
    fit: fits ? [west, south, east, north] : undefined,
    to: isWithin(90, lat) && isWithin(180, lon) ? { lat, lon, name: query.get('toName') ?? '' } : undefined,
  };
}
