/*
 * Works out what each device mirrors and sends it out. A record joins what the followed device
 * last said it shows with the follower's own stage state, and is computed afresh from the registry
 * each time. The same record answers a request, opens a subscription and is pushed after a change,
 * so the three have one shape. A change is stored on the calling device first and then told to
 * all, since others may follow it.
 */
import type { FollowState } from '~/core/api/devices/stage';
import { get, post } from '../../http/route';
import type { StandIn } from '../../StandIn';
import type { Device, DeviceRegistry } from './DeviceRegistry';
import { stageOf } from './deviceAnswers';

/** What a device mirrors, and whether it is a stage. */
function recordOf(device: Device, { devices }: DeviceRegistry): FollowState {
  // Only the first followed id counts. If there is none, or it is no longer in the registry, the
  // record keeps its empty strings.
  const followed = devices.find(({ id }) => id === device.follow_from[0]);
  const { id: phone = '', name = '', shows } = followed ?? {};
  // `shows` holds whatever the followed device sent, so the phone, name and stage come after it
  // and cannot be overwritten.
  return { view: '', session: '', path: '', title: '', ...shows, phone, name, stage: stageOf(device) };
}

const feedOf = (device: Device, server: StandIn) => server.feed(`follow by ${device.id}`);

/** Tells every device what it mirrors now. */
export function tellFollowers(registry: DeviceRegistry, server: StandIn): void {
  for (const device of registry.devices) feedOf(device, server).push('follow', recordOf(device, registry));
}

/** What a device asks and says about itself. */
export function followRoutes(registry: DeviceRegistry, server: StandIn) {
  const change = (what: string, fieldsOf: (body: object) => Partial<Device>) =>
    post(`/device/${what}`, (request) => {
      const device = registry.caller(request);
      Object.assign(device, fieldsOf(request.body));
      tellFollowers(registry, server);
      return recordOf(device, registry);
    });
  return [
    get('/device/follow', (request) => recordOf(registry.caller(request), registry)),
    // The app only ever ends these two.
    change('follow', () => ({ follow_from: [] })),
    change('stage', () => ({ cast: null })),
    change('view', (shows) => ({ shows })),
    get(
      '/sessions/events',
      (request) => {
        const device = registry.caller(request);
        return feedOf(device, server).subscribe(['follow', recordOf(device, registry)]);
      },
      { withQuery: 'follow' },
    ),
  ];
}
