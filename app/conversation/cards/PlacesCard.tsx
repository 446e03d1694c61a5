/*
 * Shows the places of a message as a small map, with a button that names them and, where routing
 * is available, a key for directions. The places are reduced to points and those to bounds, and
 * without bounds nothing is drawn. The map and the names open the same page: the bounds go into
 * its link, the places into the router's state.
 */
import { MapPin, Navigation } from 'lucide-react';
import { useRef } from 'react';
import { useNavigate } from 'react-router';
import type { MessagePlace } from '~/core/model/messageTypes';
import { formatItems, useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useNearView } from '~/lib/dom/useNearView';
import { hasMapRouter } from '~/maps/mapRouter';
import { PlacesMap } from '~/maps/PlacesMap';
import { boundsOf, destinationOf, directionsLink, placesLink, pointsOf } from '~/maps/places';
import { Key } from '~/shell/ui/Key';

const namesShown = 3;

/** A small map of places and routes, with their names and a key for directions. */
export function PlacesCard({ places, session }: { places: MessagePlace[]; session: string }) {
  const t = useTranslate();
  const navigate = useNavigate();
  const card = useRef<HTMLDivElement>(null);
  const near = useNearView(card);
  const canRoute = useLoad('router', hasMapRouter).data;

  const points = pointsOf(places);
  const bounds = boundsOf(points);
  // The hooks all stand above this return, so their order is the same with and without bounds.
  if (!bounds) return null;
  const names = points.map(({ name }) => name).filter(Boolean);
  const more = names.length - namesShown;
  // With five names, the first three are shown and `more` is 2, which adds a translated remainder.
  // With three or fewer, `more` is zero or below and nothing is added. The button's label still
  // gets the full list.
  const shown = [...names.slice(0, namesShown), ...(more > 0 ? [t('places.more', { count: more })] : [])];
  const destination = destinationOf(places);
  const openMap = () => navigate(placesLink(session, bounds), { state: { places } });

  return (
    <div ref={card} data-testid="places-card">
      <PlacesMap places={places} bounds={bounds} enabled={near} onOpen={openMap} />
      <div className="places-keys">
        <button
          type="button"
          className="places-names"
          aria-label={names.length ? t('places.open', { names: formatItems(names) }) : t('places.unnamed')}
          onClick={openMap}
        >
          <MapPin aria-hidden size="1.1em" />
          {shown.join(' · ') || t('places.unnamed')}
        </button>
        {canRoute && (
          <Key
            look="quiet"
            className="places-go"
            data-testid="places-go"
            aria-label={destination?.name ? t('map.directionsTo', { name: destination.name }) : t('map.directions')}
            onClick={destination ? () => navigate(directionsLink(destination)) : openMap}
          >
            <Navigation aria-hidden size="1em" />
            {t('map.directions')}
          </Key>
        )}
      </div>
    </div>
  );
}
