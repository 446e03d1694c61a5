import { addressPart } from '~/lib/text';
import type { Bbox, MapPoint } from './places';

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
