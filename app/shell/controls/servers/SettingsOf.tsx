import { isSameServer } from '~/core/net/routing/byServer';
import { useServersInUse } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';

/** Says whose settings a page shows, where that is not the current server. */
export function SettingsOf({ server }: { server: string | null | undefined }) {
  const t = useTranslate();
  const other = useServersInUse().find(({ base }) => server && isSameServer(base, server));
  if (!other || other.current) return null;
  return <p className="hint">{t('common.labelled', { label: t('settings.serverSettings'), value: other.name })}</p>;
}
