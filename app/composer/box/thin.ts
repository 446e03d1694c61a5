import { useEffect } from 'react';
import { useRootClass } from '~/lib/dom/classNames';
import { writeStored } from '~/lib/storage';
import { storedFlag, useStore } from '~/lib/store';
import { composerHeight } from './composerHeight';

/** In thin mode an idle composer is one row, whatever height the user gave its box. */
const composerThin = storedFlag('mivora.composerThin');

export const setComposerThin = (on: boolean) => composerThin.set(on);
export const useComposerThin = (): boolean => useStore(composerThin);

/** Sets the root classes by which the style sheets fold an idle composer. */
export function useFoldClasses(): void {
  const thin = useComposerThin();
  const automatic = useStore(composerHeight, (height) => height === null);
  useRootClass('composer-thin', thin);
  useRootClass('composer-fold', thin || automatic);
  // Removes the setting's former key.
  useEffect(() => writeStored('mivora.footerThin', ''), []);
}
