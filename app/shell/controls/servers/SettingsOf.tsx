import { isSameServer } from '~/core/net/routing/byServer';
import { useServersInUse } from '~/core/pairing/pairingHooks';
import { useTranslate } from '~/i18n/runtime';

/** Says whose settings a page shows, where that is not the current server. */
export function SettingsOf({ at }: { at: string | null | undefined }) {
  const t = useTranslate();
  const server = useServersInUse().find(({ base }) => at && isSameServer(base, at));
  if (!server || server.current) return null;
  return <p className="hint">{t('common.labelled', { label: t('settings.serverSettings'), value: server.name })}</p>;
}
