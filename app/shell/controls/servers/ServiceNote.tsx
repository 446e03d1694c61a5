import { useState } from 'react';
import { isSameServer } from '~/core/net/routing/byServer';
import { servicesVersion, useService } from '~/core/net/routing/services';
import { serverNameAt, useCurrentServerBase } from '~/core/pairing/pairings';
import { hostOf } from '~/core/pairing/serverBase';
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

/**
 * Where a service comes from, as the server says that gives the open page its things. The page goes on with that one when
 * another tab makes another server the current one, whose own choice is no longer about this page.
 */
function useShownService(id: string) {
  const state = useService(id);
  const current = useCurrentServerBase();
  const from = useServiceServer(own(services, id)?.path ?? '');
  const [known, setKnown] = useState<{ from: string; state: typeof state }>();
  if (isSameServer(from, current) && (known?.from !== from || known.state !== state)) setKnown({ from, state });
  return { from, ...(known && isSameServer(known.from, from) ? known.state : undefined) };
}

/** Says so when a service comes from another server in place of the one that was chosen for it. */
export function ServiceNote({ id }: { id: string }) {
  const t = useTranslate();
  const serviceLabel = useServiceLabel();
  const { service, route, from } = useShownService(id);
  const here = useStore(servicesVersion, () => serverNameAt(from));
  if (!service || !route?.why || !route.want) return null;
  const names = { service: serviceLabel(id, service.label), server: serverLabel(route.want), here };
  return (
    <p className="service-note" role="status" data-testid="service-note" data-service={id} data-why={route.why}>
      {t(route.why === 'unpaired' ? 'services.notPaired' : 'services.notAnswering', names)}
    </p>
  );
}
