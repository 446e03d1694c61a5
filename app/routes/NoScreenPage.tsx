import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation } from 'react-router';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useGoBack } from '~/shell/nav/back/goBack';
import { PlainPage } from './PlainPage';

/** The history entries on which this page has been shown. One that shows again was reached by going back. */
const shownEntries = new Set<string>();

/** The page of a route that has no screen in this app (see `hasScreen`). Back skips it. */
export function NoScreenPage({ title }: { title: TextKey }) {
  const t = useTranslate();
  const { key } = useLocation();
  const [isSkipped] = useState(() => shownEntries.has(key));
  const goBack = useEffectEvent(useGoBack());
  useEffect(() => void shownEntries.add(key), [key]);
  useEffect(() => {
    if (!isSkipped) return;
    // On a timer, so that an effect that runs twice still goes back once.
    const timer = setTimeout(() => goBack());
    return () => clearTimeout(timer);
  }, [isSkipped]);
  if (isSkipped) return null;
  return (
    <PlainPage title={t(title)}>
      <p>{t('page.noScreen')}</p>
    </PlainPage>
  );
}
