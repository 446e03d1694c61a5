import * as v from 'valibot';
import { callParsed, fireAndForget, hasPlugin, listen, registerNativePlugin } from '~/core/device/bridge';
import { flag, maybe, maybeNumbers, number, record, text, texts } from '~/lib/data/fields';

/** Where the tray must draw, in CSS pixels of the viewport. */
export interface TrayGeometry {
  x: number;
  y: number;
  width: number;
  height: number;
  /** The tray is clipped to these two edges. */
  clipTop: number;
  clipBottom: number;
  visible: boolean;
  vw: number;
}

/** A site's page, and the selectors that the tray finder tries in it. */
export interface TraySource {
  site: string;
  url: string;
  selectors: string[];
}

/** Loads a site in a web view of the shell's own, and draws only its row of stories over this page. */
interface StoriesTray {
  show(request: TraySource & TrayGeometry & { done: string }): Promise<unknown>;
  move(geometry: TrayGeometry): Promise<unknown>;
  hide(): Promise<unknown>;
  reveal(request: { done: string }): Promise<unknown>;
  tint(request: { ms: number }): Promise<unknown>;
}

const pluginName = 'StoriesTray';
const plugin = registerNativePlugin<StoriesTray>(pluginName);
const tintMs = 5_000;

/** A screen that refreshes slowly, such as e-paper, cannot keep the tray in step with the page. */
export const storiesTrayAvailable = () => hasPlugin(pluginName) && !matchMedia('(update: slow)').matches;

/** Rejects when the shell cannot start. `done` labels the key that closes a revealed page. */
export const showTray = (source: TraySource, geometry: TrayGeometry, done: string) =>
  plugin.show({ ...source, ...geometry, done });

export const moveTray = (geometry: TrayGeometry) => fireAndForget(() => plugin.move(geometry));
export const hideTray = () => fireAndForget(() => plugin.hide());

/** Shows the whole page that was loaded, such as a sign-in wall. */
export const revealTray = (done: string) => fireAndForget(() => plugin.reveal({ done }));

/** Paints the tray's area red for a moment. Returns where the shell thinks it is, or null when that failed. */
export const tintTray = () => callParsed(null, record(v.number()), () => plugin.tint({ ms: tintMs }));

/** The tray finder's description of a page. It is passed on whole; these fields are read here. */
const finderReport = v.looseObject({
  ...texts('host', 'path', 'title', 'interstitial'),
  password: flag,
  counts: record(v.number()),
});

const trayState = v.object({
  site: v.string(),
  /** "ready", "missing", "wall", "error", or a word of a newer shell. */
  state: text,
  report: maybe(v.union([finderReport, v.pipe(v.string(), v.parseJson(), finderReport)])),
  ...maybeNumbers('rowHeight', 'status', 'ms', 'viewWidth', 'bootWidth', 'rootWidth'),
  ua: maybe(v.string()),
  error: maybe(v.string()),
  reloaded: maybe(v.boolean()),
});

export type TrayStateEvent = v.InferOutput<typeof trayState>;

export const onTrayState = (listener: (event: TrayStateEvent) => void) =>
  listen(pluginName, 'trayState', trayState, listener);

export const onTrayRow = (listener: (row: { site: string; height: number }) => void) =>
  listen(pluginName, 'trayRow', v.object({ site: v.string(), height: number }), listener);
