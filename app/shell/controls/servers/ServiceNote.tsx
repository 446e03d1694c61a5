import { useService } from '~/core/net/routing/serviceRoute';
import { servicesVersion } from '~/core/net/routing/services';
import { serversInUse } from '~/core/pairing/pairings';
import { currentServerBase } from '~/core/pairing/serverBase';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { serverLabel, useServiceLabel } from './serviceLabels';
import './serviceNote.css';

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
