import type { LayerSpecification, Map as MapRenderer } from 'maplibre-gl';
import { darkMapStyle, lightMapStyle } from '~/core/model/buildSettings';
import { currentTextSize, textSizeEvent } from '~/shell/start/textSize/textSize';
import { textSizes } from '~/shell/start/textSize/textSizes';

/** The address of the style that suits the system's colour scheme. */
export const mapStyleUrl = () => (matchMedia('(prefers-color-scheme: light)').matches ? lightMapStyle : darkMapStyle);

/** A colour token as the renderer can read it: a token's own value is a `light-dark()` that only the browser resolves. */
export function tokenColour(token: string, fallback: string): string {
  const probe = document.body.appendChild(document.createElement('i'));
  probe.style.color = `var(${token}, ${fallback})`;
  const { color } = getComputedStyle(probe);
  probe.remove();
  return color;
}

export const accentColour = () => tokenColour('--accent', '#2e7d32');

/**
 * A style's text size times a factor. A size that depends on the zoom must stay the outermost expression, so its
 * outputs are scaled one by one.
 */
export function scaleTextSize(size: unknown, factor: number): unknown {
  if (typeof size === 'number') return size * factor;
  if (!Array.isArray(size)) return size;
  const firstOutput = { interpolate: 4, step: 2 }[String(size[0])];
  if (firstOutput === undefined) return ['*', size, factor];
  return size.map((item, at) => (at >= firstOutput && at % 2 === 0 ? scaleTextSize(item, factor) : item));
}

function textScale(): number {
  const pxOf = (wanted: string) => textSizes.find(({ id }) => id === wanted)?.px ?? 1;
  return pxOf(currentTextSize()) / pxOf('default');
}

const sourceLayerOf = (layer: LayerSpecification) => ('source-layer' in layer && layer['source-layer']) || '';

/** The public dark style is grey on black; this gives it the app's own ground, and labels that can be read. */
function recolour(map: MapRenderer, layers: LayerSpecification[]): void {
  const ground = tokenColour('--raised', '#15201c');
  const water = tokenColour('--sunken', '#0a100e');
  const label = tokenColour('--quiet', '#9db0a7');
  for (const layer of layers) {
    const { id, type } = layer;
    if (type === 'background') map.setPaintProperty(id, 'background-color', ground);
    if (type === 'fill' && sourceLayerOf(layer) === 'water') map.setPaintProperty(id, 'fill-color', water);
    if (type !== 'symbol') continue;
    map.setPaintProperty(id, 'text-color', label);
    map.setPaintProperty(id, 'text-halo-color', ground);
  }
}

/** Keeps a map's road and place labels at the user's text size until the map is removed, and recolours the dark style. */
export function tuneMapStyle(map: MapRenderer, styleUrl: string): void {
  map.once('style.load', () => {
    const { layers } = map.getStyle();
    if (styleUrl === darkMapStyle && styleUrl !== lightMapStyle) recolour(map, layers);

    const rescale = () => {
      for (const layer of layers) {
        if (layer.type !== 'symbol' || !['transportation_name', 'place'].includes(sourceLayerOf(layer))) continue;
        const size = scaleTextSize(layer.layout?.['text-size'] ?? 16, textScale());
        map.setLayoutProperty(layer.id, 'text-size', size as number);
      }
    };
    rescale();
    window.addEventListener(textSizeEvent, rescale);
    map.once('remove', () => window.removeEventListener(textSizeEvent, rescale));
  });
}
