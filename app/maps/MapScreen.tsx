import type { Map as MapRenderer } from 'maplibre-gl';
import { useState } from 'react';
import { useLocation } from 'react-router';
import * as v from 'valibot';
import { fetchConversationLog } from '~/core/api/conversations/log';
import { type MessagePlace, messagePlace, readMessages } from '~/core/model/messageTypes';
import { usePaired } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { field, maybe } from '~/lib/data/fields';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { OwnPlace } from './OwnPlace';
import { PlacesMap } from './PlacesMap';
import { type Bbox, boundsOf, fitText, type MapPoint, pointsOf, readMapQuery } from './places';

const handedPlaces = maybe(field('places', v.array(messagePlace)));

/** A link names a card only by its thread and its bounds. */
async function fetchCardPlaces(session: string, fit: Bbox, signal: AbortSignal): Promise<MessagePlace[]> {
  const { messages } = await fetchConversationLog(session, signal);
  const card = readMessages(messages).findLast(({ places }) => {
    const bounds = boundsOf(pointsOf(places ?? []));
    return bounds && fitText(bounds) === fitText(fit);
  });
  return card?.places ?? [];
}

/** The places of the card that led here: handed over by the card itself, else looked up in its thread. */
function useCardPlaces(thread: string, fit: Bbox | undefined): MessagePlace[] {
  const { state } = useLocation();
  const paired = usePaired();
  const handed = v.parse(handedPlaces, state);
  const fetched = useLoad(!handed && paired && thread && fit ? [thread, ...fit] : null, async (signal) =>
    fit ? fetchCardPlaces(thread, fit, signal) : [],
  );
  return handed ?? fetched.data ?? [];
}

/** The names of the points, where the device can't draw a map of them. */
function PointList({ points }: { points: MapPoint[] }) {
  const t = useTranslate();
  return (
    <div className="map-list">
      <p role="status">{t('map.cannotDraw')}</p>
      <List>
        {points.map(({ lat, lon, name }, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a route can pass the same point twice
          <ListRow key={`${at} ${lat} ${lon}`} label={name || t('map.chosenPlace')} />
        ))}
      </List>
    </div>
  );
}

/** The map of a places card at full size, as the query of its address says. It also works without a server. */
export function MapScreen({ search }: { search: string }) {
  const t = useTranslate();
  const { thread, fit, to } = readMapQuery(search);
  const cardPlaces = useCardPlaces(thread, fit);
  const places = to ? [{ kind: 'place', points: [to] }] : cardPlaces;
  const points = pointsOf(places);
  const [map, setMap] = useState<MapRenderer>();
  return (
    <div className="page map-screen" data-testid="map-screen">
      <header className="bar">
        <Nav current="map" under={<BackButton />} />
        <UserChip compact />
      </header>
      <main>
        <PlacesMap
          places={places}
          bounds={to ? boundsOf([to]) : fit}
          enabled
          onMap={setMap}
          fallback={points.length > 0 && <PointList points={points} />}
        />
        <OwnPlace map={map} opensHere={!to && !fit} />
        {to && (
          <footer className="map-destination">
            {to.name && <h2>{to.name}</h2>}
            <p className="hint">{t('map.noDirections')}</p>
          </footer>
        )}
      </main>
    </div>
  );
}
