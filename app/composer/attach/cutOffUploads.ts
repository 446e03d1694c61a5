import * as v from 'valibot';
import { pageId, whenPageEnds } from '~/core/device/livePages';
import { translate } from '~/i18n/runtime';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';

const upload = v.object({ draftKey: v.string(), page: v.string(), at: v.number(), name: v.string() });

/** The files that are being uploaded now. A phone may end the page at any moment. */
const uploads = storedStore('mivora.composer.uploads', validItems(upload), []);

/** Call it when an upload begins, and the returned function when it has ended. */
export function noteUpload(draftKey: string, name: string): () => void {
  const noted = { draftKey, page: pageId(), at: Date.now(), name };
  const isNoted = (one: typeof noted) => one.page === noted.page && one.at === noted.at && one.name === name;
  uploads.set((all) => [...all, noted]);
  return () => uploads.set((all) => all.filter((one) => !isNoted(one)));
}

/** Says which files didn't reach a box because their page has ended. */
export function reportCutOff(draftKey: string, report: (why: string) => void): void {
  for (const lost of uploads.get()) {
    if (lost.draftKey !== draftKey || lost.page === pageId()) continue;
    whenPageEnds(lost.page, lost.at, () => {
      if (!uploads.get().includes(lost)) return;
      uploads.set((all) => all.filter((one) => one !== lost));
      report(`${translate('share.upload.failed', { name: lost.name })}. ${translate('share.upload.cutOff')}`);
    });
  }
}
