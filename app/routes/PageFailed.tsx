import { useTranslate } from '~/i18n/runtime';
import { Key } from '~/shell/ui/Key';

/** Stands in for a page that broke while it was drawn. It leans on nothing that may be what broke. */
export function PageFailed() {
  const t = useTranslate();
  return (
    <main className="page-note">
      <p role="alert">{t('page.failed')}</p>
      <Key onClick={() => location.reload()}>{t('page.reload')}</Key>
      <a className="link" href="/">
        {t('nav.home')}
      </a>
    </main>
  );
}
