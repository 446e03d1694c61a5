import { baseName } from '~/core/model/sharedFiles';
import { isSharedIn, type SharedItem, shareJob, waitingShares } from '~/core/native/files/shareIn';
import { isWebAddress } from '~/core/native/webAddress';
import { formatNumber, translate } from '~/i18n/runtime';

export type SharedFile = SharedItem['files'][number];

/** The files of what was shared. A phone may name one only by its path. */
export const filesOf = (items: SharedItem[]): SharedFile[] =>
  items.flatMap(({ files }) => files).map((file) => ({ ...file, name: file.name || baseName(file.path) }));

/** A web page that was shared by its address alone, with its title if the other app has sent one. */
export function sharedPage(items: SharedItem[]): { link: string; title: string } | undefined {
  const [item] = items;
  if (!item || items.length > 1 || item.quote) return undefined;
  const title = item.subject.trim();
  const link = [item.text, item.text.replace(title, '')]
    .map((text) => text.trim())
    .find((text) => isWebAddress(text) && !/\s/.test(text));
  return link ? { link, title: title === link ? '' : title } : undefined;
}

const kilo = 1_024;
const mega = kilo ** 2;

/** A file's size as the page shows it; empty when the phone doesn't know it. */
export function sizeText(bytes: number): string {
  if (!bytes) return '';
  const write = (value: number, digits = 0) =>
    formatNumber(value, { minimumFractionDigits: digits, maximumFractionDigits: digits, useGrouping: false });
  if (bytes < kilo) return translate('share.bytes', { n: write(bytes) });
  if (bytes < mega) return translate('share.kb', { n: write(bytes / kilo) });
  return translate('share.mb', { n: write(bytes / mega, bytes < 10 * mega ? 1 : 0) });
}

/** Takes files out of what was shared. An item that has nothing left goes, too: a subject alone only named its files. */
export const withoutFiles = (items: SharedItem[], paths: string[]): SharedItem[] =>
  items.flatMap((item) => {
    const files = item.files.filter(({ path }) => !paths.includes(path));
    if (files.length === item.files.length) return item;
    return files.length || item.text.trim() ? { ...item, files } : [];
  });

/** Call it for files that a server has, or that the user doesn't want to share. */
export function dropFiles(paths: string[]): void {
  waitingShares.set((all) => withoutFiles(all, paths));
  shareJob.set((job) => job && { ...job, items: withoutFiles(job.items, paths) });
}

const isOnItsWay = (item: SharedItem) => isSharedIn(shareJob.get()?.items ?? [], item);

/** What is on its way and still waits: the user may have removed some of it, or put it elsewhere in another window. */
export const itemsOnTheirWay = () => waitingShares.get().filter(isOnItsWay);

/** Call it once a server has accepted what is on its way. */
export const dropAccepted = () => waitingShares.set((all) => all.filter((item) => !isOnItsWay(item)));
