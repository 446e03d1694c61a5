/*
 * Shows the map screen for the address's query, and remounts it with fresh state whenever that
 * query changes.
 */
import { useLocation } from 'react-router';
import { MapScreen } from '~/maps/MapScreen';

export default function Maps() {
  const { search } = useLocation();
  return <MapScreen key={search} search={search} />;
}
