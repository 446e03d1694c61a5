import { useEffect, useState } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { codeFailures } from '~/lib/async/lazyPart';
import { afterVisible, failureMs } from '~/lib/dom/visibility';
import { useStore } from '~/lib/store';
import { Toast } from '~/shell/ui/feedback/Toast';
import { Key } from '~/shell/ui/Key';

/** Says that a part of the page is missing. After an update of the server only a reload brings it. */
export function CodeFailureToast() {
  const t = useTranslate();
  const failures = useStore(codeFailures);
  const [told, setTold] = useState(0);
  const isNew = failures > told;
  useEffect(() => (isNew ? afterVisible(failureMs, () => setTold(failures)) : undefined), [isNew, failures]);
  // Without a network a reload would lose the page, too.
  const canReload = navigator.onLine;
  return (
    isNew && (
      <Toast failed floating testId="code-failure" onDismiss={() => setTold(failures)}>
        {t('page.partFailed')} {canReload && <Key onClick={() => location.reload()}>{t('page.reload')}</Key>}
      </Toast>
    )
  );
}
