/**
 * The ids of the release notes, newest first. Each note is a file `entries/<id>.json`, with an id of the form
 * YYYY-MM-DD-HHMM-slug. Only the file names are read here, which keeps the texts out of the first load.
 */
export const newsIds: readonly string[] = Object.keys(import.meta.glob('./entries/*.json'))
  .map((path) => path.slice('./entries/'.length, -'.json'.length))
  .sort()
  .reverse();
