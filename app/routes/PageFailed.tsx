import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';
import { PlainPage } from './PlainPage';

/** Stands in for a page that broke while it was drawn. */
export function PageFailed() {
  const t = useTranslate();
  return (
    <PlainPage>
      <p role="alert">{t('page.failed')}</p>
      <Key onClick={() => location.reload()}>{t('page.reload')}</Key>
    </PlainPage>
  );
}
