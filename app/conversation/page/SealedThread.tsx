import { useRunThreadAction } from '~/conversation/menu/useRunThreadAction';
import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

/** Stands in place of the messages while they are encrypted on the server. */
export function SealedThread() {
  const t = useTranslate();
  const run = useRunThreadAction();
  return (
    <div className="thread-empty">
      <p>{t('thread.sealedBody')}</p>
      <Key onClick={() => run('unseal')}>{t('thread.actionUnseal')}</Key>
    </div>
  );
}
