import { composerHeight } from '~/composer/box/composerHeight';
import { writeStored } from '~/lib/storage';
import { storedFlag, useStore } from '~/lib/store';

/** The composer is one row while nobody writes, whatever height its box has. */
const composerThin = storedFlag('mivora.composerThin');

export const setComposerThin = (on: boolean) => composerThin.set(on);
export const useComposerThin = (): boolean => useStore(composerThin);

/** The page's styles fold an idle composer by these classes. */
function markRoot(): void {
  const thin = composerThin.get();
  const { classList } = document.documentElement;
  classList.toggle('composer-thin', thin);
  classList.toggle('composer-fold', thin || composerHeight.get() === null);
}

if (typeof document !== 'undefined') {
  markRoot();
  composerThin.subscribe(markRoot);
  composerHeight.subscribe(markRoot);
  // An earlier name of the setting.
  writeStored('mivora.footerThin', '');
}
