import { type ComponentType, useState } from 'react';
import { useLocation } from 'react-router';

interface MapScreenProps {
  /** The query of the map's last address. */
  search: string;
  /** The map stays mounted while another page shows. */
  hidden: boolean;
}

interface KeptMapScreenProps {
  Screen: ComponentType<MapScreenProps>;
  /** A trip is under way: its guidance goes on while other pages show. */
  tripKept: boolean;
}

/** Keeps the map mounted after its route is left, for as long as a trip is kept. */
export function KeptMapScreen({ Screen, tripKept }: KeptMapScreenProps) {
  const { pathname, search } = useLocation();
  const shown = pathname === '/maps';
  const [lastSearch, setLastSearch] = useState('');
  if (shown && search !== lastSearch) setLastSearch(search);
  if (!shown && !tripKept) return null;
  return <Screen search={shown ? search : lastSearch} hidden={!shown} />;
}
