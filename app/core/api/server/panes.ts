import * as v from 'valibot';
import { type CallOptions, get, post, rawAnswer } from '~/core/api/call';
import { withQuery } from '~/core/api/query';
import { flag, list, maybe, shownText } from '~/lib/data/fields';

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
  options?: CallOptions,
) => post('/harnesses/keys', { pane, ...input }, rawAnswer, options);

export const closePane = (pane: string, options?: CallOptions) =>
  post('/harnesses/close', { pane }, rawAnswer, options);
