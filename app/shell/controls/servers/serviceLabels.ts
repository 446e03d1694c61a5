import { hostOf } from '~/core/pairing/serverBase';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';

const serviceLabelKeys: Record<string, TextKey> = {
  music: 'services.music',
  maps: 'services.maps',
  watch: 'services.watch',
  books: 'services.books',
  organiser: 'services.organiser',
  people: 'services.people',
};

/** Returns a function that names a service: in the user's language if it is known, else as the server does. */
export function useServiceLabel(): (id: string, label?: string) => string {
  const t = useTranslate();
  return (id, label) => {
    const key = own(serviceLabelKeys, id);
    return key ? t(key) : label || id;
  };
}

export const serverLabel = (server: { base: string; name?: string } | null | undefined) =>
  server ? server.name || hostOf(server.base) : '';
