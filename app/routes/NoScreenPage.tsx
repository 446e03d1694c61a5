import { type TextKey, useTranslate } from '~/i18n/runtime';
import { PlainPage } from './PlainPage';

/** The page of a route that has no screen in this app (see `hasScreen`). */
export function NoScreenPage({ title }: { title: TextKey }) {
  const t = useTranslate();
  return (
    <PlainPage title={t(title)}>
      <p>{t('page.noScreen')}</p>
    </PlainPage>
  );
}
