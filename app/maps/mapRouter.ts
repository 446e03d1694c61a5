import { statusOf } from '~/core/model/apiError';
import { get, rawAnswer } from '~/core/net/call';
import { retryStatuses } from '~/core/net/request';
import { serviceServer } from '~/core/net/routing/serviceServers';
import { cachedByKey } from '~/lib/async/cached';

/** The request names no route, so a server with a router may well refuse it: only 403 and 404 mean that it has none. */
const routers = cachedByKey(async (server) => {
  try {
    await get('/map/route', rawAnswer, { server });
    return true;
  } catch (error) {
    const status = statusOf(error);
    if (!status || retryStatuses.includes(status)) throw error;
    return status !== 403 && status !== 404;
  }
});

/**
 * Whether the server that provides the map can work out routes. It is asked once, and again only when no answer came,
 * which is a failure.
 */
export const hasMapRouter = () => routers.get(serviceServer('/map'));
