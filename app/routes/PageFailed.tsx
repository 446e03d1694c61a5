import { useTranslate } from '~/i18n/runtime';
import { rememberRoute } from '~/shell/start/redirects/lastRoute';
import { Key } from '~/shell/ui/Key';

/** Stands in for a page that broke while it was drawn. It leans on nothing that may be what broke. */
export function PageFailed() {
  const t = useTranslate();
  return (
    <main className="page-note">
      <p role="alert">{t('page.failed')}</p>
      <Key onClick={() => location.reload()}>{t('page.reload')}</Key>
      {/* The start opens the place that was shown last, and that is this one. */}
      <a className="link" href="/" onClick={() => rememberRoute('/')}>
        {t('nav.home')}
      </a>
    </main>
  );
}
