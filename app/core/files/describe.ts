import { formatDecimal } from '~/i18n/runtime';
import { showDirectionMarks } from '~/lib/text';

/** A human-readable file size. */
export function formatSize(bytes: number): string {
  if (bytes < 1_000) return `${Math.round(bytes)} B`;
  if (bytes < 1_000_000) return `${formatDecimal(bytes / 1_000, bytes < 10_000 ? 1 : 0)} kB`;
  return `${formatDecimal(bytes / 1_000_000)} MB`;
}

/** A path's folder as it is shown, with the home directory abbreviated. */
export const folderLabel = (path: string) =>
  showDirectionMarks(path.slice(0, Math.max(0, path.lastIndexOf('/')))).replace(/^\/(home|Users)\/[^/]+(?=\/|$)/, '~');

/** Splits a path for display into its folder (with trailing slash) and its last segment (keeping any trailing slash). */
export function splitPath(path: string): [folder: string, last: string] {
  const cut = path.replace(/\/$/, '').lastIndexOf('/') + 1;
  return [showDirectionMarks(path.slice(0, cut)), showDirectionMarks(path.slice(cut))];
}
