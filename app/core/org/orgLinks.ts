import { addressPart } from '~/lib/text';

/** The page of a note, or of the heading on a line of it. Without a server it is the one that provides the notes. */
export const noteHref = (path: string, line = 0, server?: string | null) =>
  `/organiser/note?path=${addressPart(path)}${line ? `&at=${line}` : ''}${server ? `&server=${addressPart(server)}` : ''}`;
