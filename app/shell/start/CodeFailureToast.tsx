import { useEffect } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { missingParts } from '~/lib/async/lazyPart';
import { useStore } from '~/lib/store';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';
import { canReloadUnasked, isOutdated } from './newerBuild';

/** Says that a part of the page is missing, for as long as it is. After an update only a reload brings it. */
export function CodeFailureToast() {
  const t = useTranslate();
  const isMissing = useStore(missingParts, (count) => count > 0);
  useEffect(() => {
    if (!isMissing) return;
    isOutdated().then(
      (outdated) => outdated && canReloadUnasked() && location.reload(),
      // Without a network, the part comes once that is back.
      () => {},
    );
  }, [isMissing]);
  // Without a network a reload would lose the page, too.
  const canReload = navigator.onLine;
  return (
    isMissing && (
      <Toast failed floating testId="code-failure">
        {t('page.partFailed')} {canReload && <Key onClick={() => location.reload()}>{t('page.reload')}</Key>}
      </Toast>
    )
  );
}
