import { addressPart } from '~/lib/text';

/** The page of a note, or of the heading on a line of it. */
export const noteHref = (path: string, line = 0) =>
  `/organiser/note?path=${addressPart(path)}${line ? `&at=${line}` : ''}`;
