import { highestFirst } from '~/lib/data/lists';
import { withoutEnd } from '~/lib/text';

const withSlash = (path: string) => `${withoutEnd(path, '/')}/`;

/** The longest of the paths that is the folder itself or one of its parents. Trailing slashes don't count. */
export function deepestFolder(paths: string[], folder: string): string | undefined {
  if (!folder) return undefined;
  const containing = paths.filter((path) => path && withSlash(folder).startsWith(withSlash(path)));
  return highestFirst(containing, (path) => withSlash(path).length)[0];
}
