import { useTranslate } from '~/i18n/runtime';

/** Says whose settings these are, where that is not the current server. */
export function SettingsOf({ server }: { server: string | undefined }) {
  const t = useTranslate();
  if (!server) return null;
  return (
    <p className="hint">
      {t('settings.serverSettings')}: {server}
    </p>
  );
}
