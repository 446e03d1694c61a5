import { serviceServerFor, useServiceKey } from '~/core/net/routing/serviceServers';
import { servicesVersion } from '~/core/net/routing/services';
import { currentServerBase } from '~/core/pairing/serverBase';
import { useStore } from '~/lib/store';

/** The server that the open page reads a service from, by any path of the service. */
export const serviceServer = (path: string): string => serviceServerFor(path) ?? currentServerBase();

/** The same for components. */
export function useServiceServer(path: string): string {
  useServiceKey();
  return useStore(servicesVersion, () => serviceServer(path));
}

/** The server that has given what was read last of a service. It gets the changes of that. */
export const shownServer = (path: string): string => serviceServerFor(path, 'shown') ?? currentServerBase();
