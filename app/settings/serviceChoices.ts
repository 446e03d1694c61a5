import { isSameServer } from '~/core/net/routing/byServer';
import {
  type NamedServer,
  type ServiceEntry,
  type ServicesRegistry,
  setServiceServer,
  storeServicesRegistry,
} from '~/core/net/routing/services';
import { requestOrder } from './page/requestOrder';

export type HomeChoice = ServicesRegistry['choices'][number];

/** The server of a list that has an address, however that is spelled. */
export const serverAt = <Server extends NamedServer>(servers: Server[], base: string) =>
  servers.find((server) => isSameServer(server.base, base));

/** The servers that the home server can name for a service, and the address of the one that it names now. */
export function homeChoices({ choices, this: home }: ServicesRegistry, { server }: ServiceEntry) {
  const offered = server && !serverAt(choices, server.base) ? [...choices, { ...server, this: false }] : choices;
  const base = server?.base ?? choices.find((choice) => choice.this)?.base ?? home?.base ?? '';
  return { offered, chosen: serverAt(offered, base)?.base ?? base };
}

/** Returns a function that saves a home server's choice. The answer to an older save never replaces a newer one. */
export function homeChoiceSaver(): (home: string, service: string, choice: HomeChoice) => Promise<void> {
  const order = requestOrder();
  return async (home, service, { this: isHome, ...server }) => {
    const isNewest = order();
    const registry = await setServiceServer(service, isHome ? null : server, home);
    if (isNewest()) storeServicesRegistry(home, registry);
  };
}
