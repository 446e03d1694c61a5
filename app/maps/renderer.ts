import { type MapOptions, Map as MapRenderer, Marker, setWorkerUrl } from 'maplibre-gl';
import 'maplibre-gl/dist/maplibre-gl.css';
import workerUrl from 'maplibre-gl/dist/maplibre-gl-worker.mjs?url';
import type { MessagePlace } from '~/core/model/messageTypes';
import { accentColour, mapStyleUrl, tuneMapStyle } from './mapStyle';
import { type Bbox, bboxToBounds, placeFeatures, pointsOf } from './places';

export interface PlacesMapOptions {
  places: MessagePlace[];
  /** The whole world when absent. */
  bounds?: Bbox;
  /** The renderer's own texts, by its keys. */
  texts: MapOptions['locale'];
  /** Makes it a map inside a page: it leaves one-finger and plain wheel scrolling to the page, and a click calls this. */
  onOpen?: () => void;
  onLoad: (map: MapRenderer) => void;
  /** The style could not be loaded. Tiles that fail later only leave gaps. */
  onFail: () => void;
}

function drawPlaces(map: MapRenderer, places: MessagePlace[]): void {
  const colour = accentColour();
  map.addSource('places', { type: 'geojson', data: placeFeatures(places) });
  map.addLayer({
    id: 'places-line',
    type: 'line',
    source: 'places',
    filter: ['==', ['geometry-type'], 'LineString'],
    layout: { 'line-cap': 'round', 'line-join': 'round' },
    paint: { 'line-color': colour, 'line-width': 4 },
  });
  map.addLayer({
    id: 'places-pt',
    type: 'circle',
    source: 'places',
    filter: ['==', ['geometry-type'], 'Point'],
    paint: { 'circle-radius': 7, 'circle-color': colour, 'circle-stroke-color': '#ffffff', 'circle-stroke-width': 2.5 },
  });
}

/** The names are page elements: they need no fonts from the style, and a screen reader finds them. */
function labelPlaces(map: MapRenderer, places: MessagePlace[]): void {
  for (const { name, lon, lat } of pointsOf(places)) {
    if (!name) continue;
    const element = Object.assign(document.createElement('span'), { className: 'place-label', textContent: name });
    new Marker({ element, anchor: 'top', offset: [0, 12] }).setLngLat([lon, lat]).addTo(map);
  }
}

/** Builds a flat, north-up map of the places. Throws a `GPUInitializationError` where the device can't draw maps. */
export function createPlacesMap(container: HTMLElement, options: PlacesMapOptions): MapRenderer {
  const { places, bounds, texts, onOpen, onLoad, onFail } = options;
  const style = mapStyleUrl();
  setWorkerUrl(workerUrl);
  const map = new MapRenderer({
    container,
    style,
    bounds: bounds && bboxToBounds(bounds),
    fitBoundsOptions: { padding: onOpen ? 28 : 72, maxZoom: 15 },
    attributionControl: false,
    cooperativeGestures: onOpen !== undefined,
    locale: texts,
    dragRotate: false,
    pitchWithRotate: false,
    touchPitch: false,
  });
  map.touchZoomRotate.disableRotation();
  map.keyboard.disableRotation();
  tuneMapStyle(map, style);

  map.on('error', onFail);
  map.once('style.load', () => {
    map.off('error', onFail);
    drawPlaces(map, places);
    if (!onOpen) labelPlaces(map, places);
    onLoad(map);
  });
  if (onOpen) {
    map.on('click', onOpen);
    // Keyboards and screen readers use the card's keys instead.
    map.getCanvas().tabIndex = -1;
  }
  return map;
}
