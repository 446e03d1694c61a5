import { threadPath } from '~/core/links/threadPath';
import { addressPart } from '~/lib/text';

/** The page of a note, or of the heading on a line of it. */
export const noteHref = (path: string, line = 0) =>
  `/organiser/note?path=${addressPart(path)}${line ? `&at=${line}` : ''}`;

/** Where an item leads: to its thread when it has one, else to its note. */
export const orgItemHref = ({ session, path }: { session?: string | null; path: string }) =>
  session ? threadPath(session) : noteHref(path);
