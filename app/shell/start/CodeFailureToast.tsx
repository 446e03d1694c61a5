import { useEffect, useSyncExternalStore } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { codeRetryMs, missingParts } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';
import { canReloadUnasked, isOutdated } from './newerBuild';

function onConnection(changed: () => void): () => void {
  const types = ['online', 'offline'];
  for (const type of types) addEventListener(type, changed);
  return () => {
    for (const type of types) removeEventListener(type, changed);
  };
}

/** Reloads the page if a part is still missing, and a reload brings it: after an update, or when the part is stuck. */
const reloadForPart = (isStuck: boolean) =>
  isOutdated().then(
    (outdated) => (outdated || isStuck) && missingParts.get() > 0 && canReloadUnasked() && location.reload(),
    // Unless the site answers, a reload would lose the page.
    () => {},
  );

/** Says that a part of the page is missing, for as long as it is. After an update only a reload brings it. */
export function CodeFailureToast() {
  const t = useTranslate();
  const isMissing = useStore(missingParts, (count) => count > 0);
  useEffect(() => {
    if (!isMissing) return;
    void reloadForPart(false);
    // Firefox never asks again for code that has failed. Other browsers have it by then.
    let timer: ReturnType<typeof setTimeout> | undefined;
    const reloadIfStuck = () => {
      clearTimeout(timer);
      timer = setTimeout(() => reloadForPart(true), 2 * codeRetryMs);
    };
    addEventListener('online', reloadIfStuck);
    return () => {
      removeEventListener('online', reloadIfStuck);
      clearTimeout(timer);
    };
  }, [isMissing]);
  // Without a network a reload would lose the page, too.
  const canReload = useSyncExternalStore(onConnection, () => navigator.onLine);
  return (
    isMissing && (
      <Toast failed floating testId="code-failure">
        {t('page.partFailed')} {canReload && <Key onClick={() => location.reload()}>{t('page.reload')}</Key>}
      </Toast>
    )
  );
}
