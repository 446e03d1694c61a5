/** A file's size as people read it. */
export function formatSize(bytes: number): string {
  if (bytes < 1_000) return `${Math.round(bytes)} B`;
  if (bytes < 1_000_000) return `${(bytes / 1_000).toFixed(bytes < 10_000 ? 1 : 0)} kB`;
  return `${(bytes / 1_000_000).toFixed(1)} MB`;
}

/** The folder of a path, with the user's home written short. */
export const folderLabel = (path: string) =>
  path.slice(0, Math.max(0, path.lastIndexOf('/'))).replace(/^\/(home|Users)\/[^/]+(?=\/|$)/, '~');

/** A path as its folder, with the slash, and its last part, which keeps a slash of its own. */
export function splitPath(path: string): [folder: string, last: string] {
  const cut = path.replace(/\/$/, '').lastIndexOf('/') + 1;
  return [path.slice(0, cut), path.slice(cut)];
}
