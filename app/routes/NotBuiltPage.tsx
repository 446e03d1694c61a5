import { type TextKey, useTranslate } from '~/i18n/runtime';
import { PlainPage } from './PlainPage';

/** Placeholder for a screen that does not exist yet. */
export function NotBuiltPage({ title }: { title: TextKey }) {
  const t = useTranslate();
  return (
    <PlainPage title={t(title)}>
      <p>{t('page.notBuilt')}</p>
    </PlainPage>
  );
}
