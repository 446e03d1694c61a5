import type { TextKey, Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const twoDigits = (n: number) => String(n).padStart(2, '0');

/** A running time in its two largest units: 59s, 1m 01s, 1h 01m. */
export function formatWorkingTime(t: Translate, seconds: number): string {
  const s = Math.max(0, Math.round(seconds));
  if (s < 60) return t('home.durSeconds', { s });
  const m = Math.floor(s / 60);
  if (m < 60) return t('home.durMinutes', { m, s: twoDigits(s % 60) });
  return t('home.durHours', { h: Math.floor(m / 60), m: twoDigits(m % 60) });
}

const targetLabels: Record<string, TextKey> = {
  app: 'home.targetApp',
  phone: 'home.targetPhone',
  rooms: 'home.targetRooms',
  local: 'home.targetLocal',
};

/** Names the output on which speech plays. The server's own is called by the server's name. */
export function outputTargetLabel(t: Translate, target: string, serverName?: string): string {
  if (target === 'local' && serverName) return serverName;
  const label = own(targetLabels, target);
  return label ? t(label) : target;
}
