import { servicesVersion, useService } from '~/core/net/routing/services';
import { serverNameAt } from '~/core/servers/pairings';
import { hostOf } from '~/core/servers/serverBase';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { useStore } from '~/lib/store';
import { useServiceServer } from './serviceServer';
import './serviceNote.css';

const services: Record<string, { label: TextKey; path: string }> = {
  music: { label: 'services.music', path: '/music' },
  maps: { label: 'services.maps', path: '/map' },
  watch: { label: 'services.watch', path: '/watch' },
  books: { label: 'services.books', path: '/books' },
  organiser: { label: 'services.organiser', path: '/org' },
  people: { label: 'services.people', path: '/contacts' },
};

/** Returns a function that names a service: in the user's language if it is known, else as the server does. */
export function useServiceLabel(): (id: string, label?: string) => string {
  const t = useTranslate();
  return (id, label) => {
    const known = own(services, id);
    return known ? t(known.label) : label || id;
  };
}

export const serverLabel = (server: { base: string; name?: string } | null | undefined) =>
  server ? server.name || hostOf(server.base) : '';

/** Says so when a service comes from another server in place of the one that was chosen for it. */
export function ServiceNote({ id }: { id: string }) {
  const t = useTranslate();
  const serviceLabel = useServiceLabel();
  const { service, route } = useService(id);
  const from = useServiceServer(own(services, id)?.path ?? '');
  const here = useStore(servicesVersion, () => serverNameAt(from));
  if (!service || !route?.why || !route.want) return null;
  const names = { service: serviceLabel(id, service.label), server: serverLabel(route.want), here };
  return (
    <p className="service-note" role="status" data-testid="service-note" data-service={id} data-why={route.why}>
      {t(route.why === 'unpaired' ? 'services.notPaired' : 'services.notAnswering', names)}
    </p>
  );
}
