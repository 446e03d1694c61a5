import { useTranslate } from '~/i18n/runtime';
import { rememberRoute } from '~/shell/start/redirects';
import { Key } from '~/shell/ui/Key';

/**
 * Shown when a screen throws while rendering. It depends on as little as possible, since anything may be what broke.
 */
export function PageFailed() {
  const t = useTranslate();
  return (
    <main className="page-note">
      <p role="alert">{t('page.failed')}</p>
      <Key onClick={() => location.reload()}>{t('page.reload')}</Key>
      {/* Otherwise the app would restore the last route, which is the broken one. */}
      <a className="link" href="/" onClick={() => rememberRoute('/')}>
        {t('nav.home')}
      </a>
    </main>
  );
}
