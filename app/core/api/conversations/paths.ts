import * as v from 'valibot';
import { post } from '~/core/api/call';
import { fileLink, fileLinkLimitMs } from '~/core/api/raw';
import { serverUrl } from '~/core/net/routing/route';
import { maybe, record, shownText, text } from '~/lib/data/fields';

const pathEntry = v.object({
  /** "doc", "text", "image" or "video"; anything else opens in another app. */
  kind: text,
  path: v.string(),
  name: shownText,
  line: maybe(v.number()),
  type: maybe(v.string()),
});

/** A file mentioned in a message. */
export type PathEntry = v.InferOutput<typeof pathEntry>;

/** Resolves words of a conversation to files, keyed by word. */
export async function resolvePaths(session: string, paths: string[]): Promise<Record<string, PathEntry>> {
  const answer = v.object({ paths: record(pathEntry) });
  return (await post('/session/paths', { session, paths }, answer, { limitMs: fileLinkLimitMs })).paths;
}

/** A temporary URL for a file of a conversation. */
export async function fetchSessionFileLink(session: string, path: string): Promise<string> {
  const { url } = await post('/session/file/link', { session, path }, fileLink, { limitMs: fileLinkLimitMs });
  return serverUrl(url, session);
}
