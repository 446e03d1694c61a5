import { useLocation } from 'react-router';
import { MapScreen } from '~/maps/MapScreen';

export default function Maps() {
  return <MapScreen search={useLocation().search} />;
}
