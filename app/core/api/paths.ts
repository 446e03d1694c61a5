import * as v from 'valibot';
import { apiRequest } from '~/core/net/request';
import { serverUrl } from '~/core/net/route';
import { threadServer } from '~/core/net/threadServers';
import { soundRecord } from '~/lib/schema';

const optional = <T>(schema: v.GenericSchema<unknown, T>) => v.fallback(v.optional(schema), undefined);

const pathEntry = v.object({
  /** "doc", "text", "image" or "video"; anything else is left to other programs. */
  kind: v.fallback(v.string(), ''),
  path: v.string(),
  name: v.fallback(v.string(), ''),
  line: optional(v.number()),
  type: optional(v.string()),
});

/** A file that the words of a message name. */
export type PathEntry = v.InferOutput<typeof pathEntry>;

const known = v.object({ paths: v.fallback(soundRecord(pathEntry), {}) });

/** Which words of a conversation are files, by word. */
export async function resolvePaths(session: string, paths: string[]): Promise<Record<string, PathEntry>> {
  const answer = await apiRequest('POST', '/session/paths', { session, paths }, { answer: known });
  return answer.paths;
}

const link = v.object({ url: v.string() });

/** An address at which a file of a conversation can be opened for a while. */
export async function fetchSessionFileLink(session: string, path: string): Promise<string> {
  const { url } = await apiRequest('POST', '/session/file/link', { session, path }, { answer: link });
  return serverUrl(url, session);
}

/** The same for a file that was uploaded. It lies on the server of the conversation that it was sent to. */
export async function fetchUploadLink(path: string, session = ''): Promise<string> {
  const at = threadServer(session) ?? undefined;
  const { url } = await apiRequest('POST', '/upload/link', { path }, { answer: link, at });
  return serverUrl(url, session);
}
