import { MapPinOff } from 'lucide-react';
import type { Map as MapRenderer } from 'maplibre-gl';
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react';
import type { MessagePlace } from '~/core/model/messageTypes';
import { onServerBack } from '~/core/net/routing/serverStatus';
import { useTranslate } from '~/i18n/runtime';
import { cachedByKey } from '~/lib/async/cached';
import { toError } from '~/lib/async/toError';
import { Key } from '~/shell/ui/Key';
import type { Bbox } from './places';
import './maps.css';

const library = cachedByKey(() => import('./renderer'));

/** Loads the map renderer for the first map, and shares it with all later ones. Fails when it can't be loaded. */
const loadMapLibrary = () => library.get('renderer');

interface PlacesMapProps {
  places: MessagePlace[];
  bounds?: Bbox;
  /** While false, the map's code is not loaded and only its room is kept. */
  enabled: boolean;
  /** Given for a small map inside a page, which is only a picture that opens the large one. */
  onOpen?: () => void;
  /** Called with the map once it can be drawn on, and with nothing when that map has gone. */
  onMap?: (map?: MapRenderer) => void;
  /** What to show where the device can't draw maps. */
  fallback?: ReactNode;
}

/** Trying again helps after a failed download, but not on a device without the graphics that maps need. */
const failureOf = (error: unknown) => (toError(error).name === 'GPUInitializationError' ? 'drawing' : 'loading');

/** A map with a dot for each place and a line for each route. */
export function PlacesMap({ places, bounds, enabled, onOpen, onMap, fallback }: PlacesMapProps) {
  const t = useTranslate();
  const container = useRef<HTMLDivElement>(null);
  const [failed, setFailed] = useState<'loading' | 'drawing'>();
  const [loaded, setLoaded] = useState(false);
  // The map comes from elsewhere, but what has cut off a server has mostly cut off that, too.
  useEffect(() => (failed === 'loading' ? onServerBack(() => setFailed(undefined)) : undefined), [failed]);

  const open = useEffectEvent(() => onOpen?.());
  const build = useEffectEvent((library: Awaited<ReturnType<typeof loadMapLibrary>>, element: HTMLElement) =>
    library.createPlacesMap(element, {
      places,
      bounds,
      texts: {
        'Map.Title': t('map.title'),
        'CooperativeGesturesHandler.MobileHelpText': t('places.twoFingers'),
        'CooperativeGesturesHandler.WindowsHelpText': t('places.ctrlScroll'),
        'CooperativeGesturesHandler.MacHelpText': t('places.cmdScroll'),
      },
      onOpen: onOpen && (() => open()),
      onLoad: (map) => {
        setLoaded(true);
        onMap?.(map);
      },
      onFail: () => setFailed('loading'),
    }),
  );
  const forget = useEffectEvent(() => onMap?.());

  // A message that is still being written brings the same places as new objects with every word.
  const content = enabled && !failed ? JSON.stringify([places, bounds]) : undefined;
  useEffect(() => {
    const element = container.current;
    if (!content || !element) return;
    let wanted = true;
    let map: { remove(): void } | undefined;
    loadMapLibrary()
      .then((library) => {
        if (wanted) map = build(library, element);
      })
      .catch((error) => wanted && setFailed(failureOf(error)));
    return () => {
      wanted = false;
      map?.remove();
      forget();
    };
  }, [content]);

  if (failed === 'drawing' && fallback) return fallback;
  return (
    <div
      className={failed ? 'places-map-wrap failed' : 'places-map-wrap'}
      aria-hidden={onOpen && true}
      data-own-pinch=""
    >
      <div ref={container} className="places-map" />
      {enabled && !loaded && !failed && <span className="spinner" role="status" aria-label={t('common.loading')} />}
      {failed ? (
        <div className="places-map-failure">
          <MapPinOff aria-hidden />
          <p role="alert">{t('map.failed')}</p>
          {!onOpen && failed === 'loading' && <Key onClick={() => setFailed(undefined)}>{t('common.retry')}</Key>}
        </div>
      ) : (
        <small className="places-credit">OpenFreeMap © OpenMapTiles © OpenStreetMap</small>
      )}
    </div>
  );
}
