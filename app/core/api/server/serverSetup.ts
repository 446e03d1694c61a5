import * as v from 'valibot';
import { type CallOptions, type ChangeOptions, get, post, rawAnswer, slow, withQuery } from '~/core/net/call';
import type { RequestOptions } from '~/core/net/request';
import { flag, idText, list, maybe, shownText, text, texts } from '~/lib/data/fields';

const setupRow = v.object({
  name: v.string(),
  /** "ok", "missing", "unknown" where the test failed, "absent" where the machine cannot have it. */
  state: text,
  ...texts('kind', 'what', 'detail'),
});
export type SetupRow = v.InferOutput<typeof setupRow>;

/** What the server's machine needs. */
export const fetchSetup = (options?: RequestOptions) =>
  get('/setup', v.object({ rows: list(setupRow) }), { ...slow, ...options });

/** The terminal of the server in which something runs. */
export const pane = v.fallback(idText, '');

/** Sets up one thing, or all that is missing, in a terminal of the server that can be watched. */
export const runSetup = (name: string | undefined, options: ChangeOptions) =>
  post('/setup/run', { name }, v.object({ pane }), { ...slow, ...options });

const paneScreen = v.object({
  /** The command that runs. */
  cmd: shownText,
  /** The terminal's lines, top to bottom. */
  lines: list(v.string()),
  done: flag,
  exit: maybe(v.number()),
});

/** What a terminal of the server shows. */
export type PaneScreen = v.InferOutput<typeof paneScreen>;

export const fetchPaneScreen = (pane: string, options?: CallOptions) =>
  get(withQuery('/harnesses/screen', { pane }), paneScreen, options);

type PaneKey = 'Up' | 'Down' | 'Left' | 'Right' | 'Space' | 'Tab' | 'C-c' | 'Enter';

/** Types into a terminal: a text, with Enter to send it off, or one key. */
export const sendPaneKeys = (
  pane: string,
  input: { text: string; key?: 'Enter' } | { key: PaneKey },
  options: ChangeOptions,
) => post('/harnesses/keys', { pane, ...input }, rawAnswer, options);

export const closePane = (pane: string, options: ChangeOptions) =>
  post('/harnesses/close', { pane }, rawAnswer, options);
