import { useSyncExternalStore } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { missingParts } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';

function onConnection(changed: () => void): () => void {
  const types = ['online', 'offline'];
  for (const type of types) addEventListener(type, changed);
  return () => {
    for (const type of types) removeEventListener(type, changed);
  };
}

/** Says that a part of the page is missing, for as long as it is. */
export function CodeFailureToast() {
  const t = useTranslate();
  const isMissing = useStore(missingParts, (count) => count > 0);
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
