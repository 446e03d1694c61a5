import { servicesVersion, useService } from '~/core/net/routing/services';
import { serversInUse } from '~/core/pairing/pairings';
import { currentServerBase, hostOf } from '~/core/pairing/serverBase';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import './serviceNote.css';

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

const currentServerLabel = () =>
  serversInUse().find(({ current }) => current)?.name || serverLabel({ base: currentServerBase() });

/** Says so when a service comes from the current server in place of the one that was chosen for it. */
export function ServiceNote({ id }: { id: string }) {
  const t = useTranslate();
  const serviceLabel = useServiceLabel();
  const { service, route } = useService(id);
  const here = useStore(servicesVersion, () => (route.why ? currentServerLabel() : ''));
  if (!service || !route.why || !route.want) return null;
  const names = { service: serviceLabel(id, service.label), server: serverLabel(route.want), here };
  return (
    <p className="service-note" role="status" data-testid="service-note" data-service={id} data-why={route.why}>
      {t(route.why === 'unpaired' ? 'services.notPaired' : 'services.notAnswering', names)}
    </p>
  );
}
