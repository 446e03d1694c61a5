import { serviceServer, useServiceKey } from '~/core/net/routing/serviceServers';
import { servicesVersion } from '~/core/net/routing/services';
import { useStore } from '~/lib/store';

/** The server that the open page reads a service from, by any path of the service, for components. */
export function useServiceServer(path: string): string {
  useServiceKey();
  return useStore(servicesVersion, () => serviceServer(path));
}
