import * as v from 'valibot';
import { pageId, whenPageEnds } from '~/core/device/livePages';
import { translate } from '~/i18n/runtime';
import { validItems } from '~/lib/data/schema';
import { storedStore } from '~/lib/store';

const upload = v.object({ draftKey: v.string(), page: v.string(), at: v.number(), name: v.string() });

/** The files that are being uploaded now. A phone may end the page at any moment. */
const uploads = storedStore('mivora.composer.uploads', validItems(upload), []);

/** Call it when an upload begins, and the returned function when the file is stored or given up. */
export function noteUpload(draftKey: string, name: string): () => void {
  const noted = { draftKey, page: pageId(), at: Date.now(), name };
  const isNoted = (one: typeof noted) => one.page === noted.page && one.at === noted.at && one.name === name;
  uploads.set((all) => [...all, noted]);
  return () => uploads.set((all) => all.filter((one) => !isNoted(one)));
}

/** Says which files didn't reach a box because their page has ended. */
export function reportCutOff(draftKey: string, report: (why: string) => void): void {
  const others = uploads.get().filter((one) => one.draftKey === draftKey && one.page !== pageId());
  for (const page of new Set(others.map((one) => one.page))) {
    const isLost = (one: (typeof others)[number]) => one.draftKey === draftKey && one.page === page;
    whenPageEnds(page, Math.max(...others.filter(isLost).map(({ at }) => at)), () => {
      const lost = uploads.get().filter(isLost);
      uploads.set((all) => all.filter((one) => !isLost(one)));
      const name = lost.map((one) => one.name).join(', ');
      if (name) report(`${translate('share.upload.failed', { name })}. ${translate('share.upload.cutOff')}`);
    });
  }
}
