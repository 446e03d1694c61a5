import { formatAge } from '~/i18n/formatAge';
import { useTranslate } from '~/i18n/runtime';
import { useTicker } from '~/lib/clock';

/** How long a question has been waiting. Its time is in seconds. */
export function AskedAge({ at }: { at?: number }) {
  const t = useTranslate();
  const now = useTicker(Boolean(at), 30_000);
  if (!at) return null;
  return (
    <span className="asked-age" data-testid="asked-age">
      {t('thread.askedAge', { age: formatAge(t, now / 1000 - at) })}
    </span>
  );
}
