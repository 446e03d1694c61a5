import { serverInUse } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';

/** Says whose settings a page shows, where that is not the current server. */
export function SettingsOf({ at }: { at: string | null | undefined }) {
  const t = useTranslate();
  const server = at && serverInUse(at);
  if (!server || server.current) return null;
  return <p className="hint">{t('common.labelled', { label: t('settings.serverSettings'), value: server.name })}</p>;
}
