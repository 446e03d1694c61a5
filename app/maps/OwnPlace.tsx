import { LocateFixed } from 'lucide-react';
import type { GeoJSONSource, Map as MapRenderer } from 'maplibre-gl';
import { useEffect, useRef, useState } from 'react';
import { isNative } from '~/core/device/bridge';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { tokenColour } from './mapStyle';
import { type OwnPosition, ownFeatures, ringBounds } from './ownPosition';
import { useOwnPlace } from './useOwnPlace';

const sourceId = 'own-place';
const closestZoom = 15;

function addOwnLayers(map: MapRenderer): void {
  const source = sourceId;
  const colour = tokenColour('--working', '#0b6a94');
  map.addSource(source, { type: 'geojson', data: ownFeatures() });
  map.addLayer({
    id: 'own-ring',
    type: 'fill',
    source,
    filter: ['==', ['geometry-type'], 'Polygon'],
    paint: { 'fill-color': colour, 'fill-opacity': 0.18, 'fill-outline-color': colour },
  });
  map.addLayer({
    id: 'own-dot',
    type: 'circle',
    source,
    filter: ['==', ['geometry-type'], 'Point'],
    paint: { 'circle-radius': 8, 'circle-color': colour, 'circle-stroke-color': '#ffffff', 'circle-stroke-width': 3 },
  });
}

/** Shows the whole ring. Who has come closer stays that close. */
function showRing(map: MapRenderer, position: OwnPosition): void {
  const maxZoom = Math.max(closestZoom, map.getZoom());
  map.fitBounds(ringBounds(position), { padding: 32, maxZoom, animate: false });
}

interface OwnPlaceProps {
  /** Undefined until it can be drawn on. */
  map?: MapRenderer;
  /** The map opens where the user is, if that is known without asking for the permission. */
  opensHere: boolean;
}

/** Where the user is and how fast they go, drawn on a map and in its corners. */
export function OwnPlace({ map, opensHere }: OwnPlaceProps) {
  const t = useTranslate();
  const { position, speed, search, locate } = useOwnPlace();
  /** The map follows the user, until they move it. Each press makes a new object. */
  const [following, setFollowing] = useState<object | undefined>(() => (opensHere ? {} : undefined));
  const shownFor = useRef<{ map: MapRenderer; following: object }>(undefined);

  useEffect(() => {
    if (!map) return;
    addOwnLayers(map);
    const stop = () => setFollowing(undefined);
    const moving = map.on('movestart', ({ originalEvent }) => originalEvent && stop());
    // The first turn of a mouse’s wheel moves the map without an `originalEvent`.
    const turning = map.on('wheel', stop);
    return () => {
      moving.unsubscribe();
      turning.unsubscribe();
    };
  }, [map]);

  useEffect(() => {
    // The map may have been removed just now.
    if (map?.getCanvas().isConnected) map.getSource<GeoJSONSource>(sourceId)?.setData(ownFeatures(position));
  }, [map, position]);

  useEffect(() => {
    if (!map?.getCanvas().isConnected || !position || !following) return;
    const shown = shownFor.current;
    if (shown?.map === map && shown.following === following) map.easeTo({ center: position });
    else showRing(map, position);
    shownFor.current = { map, following };
  }, [map, position, following]);

  if (!map) return null;
  const goBack = () => {
    setFollowing({});
    if (!position) locate();
  };
  const failure = search === 'refused' && isNative() ? 'settings.locationRefused' : 'map.noLocation';
  return (
    <div className="own-place">
      {(search === 'refused' || search === 'failed') && <Note failed>{t(failure)}</Note>}
      {speed !== undefined && (
        <Key className="own-speed" aria-label={t('map.speedNow', { n: speed })} onClick={goBack}>
          <b>{speed}</b> {t('map.kmh')}
        </Key>
      )}
      <Key
        look="icon"
        className="round-key"
        on={Boolean(position && following)}
        busy={search === 'looking'}
        aria-label={t('map.backToMe')}
        title={t('map.backToMe')}
        onClick={goBack}
      >
        {search === 'looking' ? <span className="spinner" /> : <LocateFixed aria-hidden />}
      </Key>
    </div>
  );
}
