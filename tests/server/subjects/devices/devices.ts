/*
 * Serves the requests by which paired devices are listed, changed, cast to and asked for their
 * rules, all on one DeviceRegistry, which is the subject's state. The management routes are
 * wrapped so that they refuse a caller that may not enrol others; the stage, follow and rules
 * routes are not. Setting changes and stage changes alter the stored device in place, then push
 * the new state to the devices' feeds, and only then answer. The samples are dated relative to the
 * present.
 */
import { nowSeconds } from '~/lib/time';
import { HttpError, type Json } from '../../http/answers';
import { get, post, type Route, type RouteRequest } from '../../http/route';
import type { StandIn } from '../../StandIn';
import { defineSubject } from '../../subject';
import { type Device, DeviceRegistry, firstDeviceId } from './DeviceRegistry';
import { deviceEntry, kindOf, rulesOf, ruleTable, stageOf } from './deviceAnswers';
import { followRoutes, tellFollowers } from './follow';

/**
 * In seconds, to go with `nowSeconds`, so a day is 86,400.
 */
const hour = 3_600;
const day = 24 * hour;

/**
 * Gives undefined for anything but an array, which lets callers tell a missing list from an empty
 * one: `pause` then keeps the old value, while `scope` and `follow` fall back to an empty list.
 */
const strings = (value: unknown) => (Array.isArray(value) ? value.map(String) : undefined);
/**
 * A missing value becomes null too, so an expiry change without `at` overwrites the earlier time.
 */
export const expiryIn = (value: unknown) => (typeof value === 'number' ? value : null);

/** A link to a page of the app that sent the request. */
export const appLink = ({ headers }: RouteRequest, server: StandIn, path: string, query: Record<string, string>) =>
  `${headers.origin ?? server.base}${path}?${new URLSearchParams({ server: server.base, ...query })}`;

function managementRoutes(registry: DeviceRegistry, server: StandIn) {
  const list = (request: RouteRequest): Json => {
    const self = registry.caller(request);
    // Set before the entries are built, so that the caller's own entry already shows it. The
    // routes made by `change` answer through this function as well, so they also count as a sign
    // of life.
    self.last_seen = nowSeconds();
    return { devices: registry.devices.map(deviceEntry), self: self.id, scope_choices: registry.scopeChoices };
  };
  // Builds a route that merges the fields from `fieldsOf` into the device named in the body. The
  // fields are worked out before the merge, so an error thrown there, such as the 409 for one's
  // own role, leaves the device as it was.
  const change = (what: string, fieldsOf: (body: Json, device: Device, request: RouteRequest) => Partial<Device>) =>
    post(`/devices/${what}`, (request) => {
      const device = registry.find(request.body.id);
      Object.assign(device, fieldsOf(request.body, device, request));
      // Has to follow the merge, because the pushed records are computed from the registry as it
      // stands.
      tellFollowers(registry, server);
      // The name is read after the change, so a rename answers with the new one.
      return { ...list(request), name: device.name };
    });

  return [
    get('/devices', list, { behind: 'lists' }),
    post('/devices/code', (request) => {
      const { device, enrol, expires_at: expiresAt } = request.body;
      const name = String(device);
      const minted = registry.mint({ name, enrol: enrol === true, expires_at: expiryIn(expiresAt) });
      const links = { app: appLink(request, server, '/pairing', { code: minted.code }) };
      return { ...minted, name, links, server: { base: server.base, name: server.name } };
    }),
    post('/devices/revoke', ({ body }) => {
      registry.revoke(body.id);
      return { devices: registry.devices.map(deviceEntry) };
    }),
    change('rename', ({ name }) => ({ name: String(name) })),
    change('expiry', ({ at }) => ({ expires_at: expiryIn(at) })),
    change('scope', ({ projects }) => ({ scope: projects ? { projects: strings(projects) ?? [] } : null })),
    change('kind', ({ kind }) => ({ chosenKind: String(kind ?? '') })),
    change('rules', ({ rules }, { ownRules }) => ({ ownRules: { ...ownRules, ...Object(rules) } })),
    change('pause', (body, device) => ({
      pause_here: body.on === true,
      pause_for: strings(body.for) ?? device.pause_for,
    })),
    change('role', ({ role }, device, request) => {
      // A device may not take the admin role from itself. The test is by identity, so it relies on
      // `find` and `caller` returning the same object for one device.
      if (device === registry.caller(request) && role !== 'admin') throw new HttpError(409, 'own role');
      return { role: String(role) };
    }),
    change('follow', ({ phones }) => ({ follow_from: (strings(phones) ?? []).map((id) => registry.find(id).id) })),
  ];
}

const stageRoutes = (registry: DeviceRegistry, server: StandIn) => [
  get('/devices/stage', (request) => {
    const self = registry.caller(request);
    // A TV that has just been let in hasn't said what it is.
    const screens = registry.devices.filter((one) => one !== self && !['phone', 'computer'].includes(kindOf(one)));
    // The entry has the resolved mode as `stage`; `auto` is added under the name that the POST
    // below takes.
    return { self: self.id, screens: screens.map((screen) => ({ ...deviceEntry(screen), auto: screen.stage_auto })) };
  }),
  post('/devices/stage', (request) => {
    const { id, auto, stage } = request.body;
    const [screen, sender] = [registry.find(id), registry.caller(request)];
    // Only a real boolean counts, so a request that sends just `stage` keeps the automatic
    // setting.
    if (typeof auto === 'boolean') screen.stage_auto = auto;
    // A missing or empty `stage` leaves the cast alone, 'on' replaces it with one in the sender's
    // name, and any other value, such as 'off', ends it.
    if (stage) screen.cast = stage === 'on' ? { by: sender.id, by_name: sender.name, at: nowSeconds() } : null;
    tellFollowers(registry, server);
    return { stage: stageOf(screen) };
  }),
];

/** For devices that may let others in, and take them out. */
const forManagers = (registry: DeviceRegistry, route: Route): Route => ({
  ...route,
  adminOnly: true,
  handle(request, server) {
    // Checked on each request before the wrapped handler runs, so a refused request has no effect.
    if (!registry.caller(request).enrol) throw new HttpError(403, 'this device may not pair others');
    return route.handle(request, server);
  },
});

/** The paired devices: their list, settings and rules, pair codes, and what they show of each other. */
export const devices = defineSubject({
  features: { device_limits: true, stage: true, follow: true },
  state: (server) => new DeviceRegistry(server),
  routes: (registry, server) => [
    ...managementRoutes(registry, server).map((route) => forManagers(registry, route)),
    ...stageRoutes(registry, server),
    ...followRoutes(registry, server),
    get('/device/rules', (request) => {
      const device = registry.caller(request);
      const kinds = ['phone', 'tablet', 'tv', 'computer'];
      return { kind: kindOf(device), rules: rulesOf(device), kinds, table: ruleTable };
    }),
  ],
  samples(registry) {
    const now = nowSeconds();
    const ada = 'ada@example.org';
    // Both arguments are ages in seconds: `times(2 * hour, 90 * day)` puts `last_seen` 7,200 and
    // `created` 7,776,000 seconds before now.
    const times = (seen: number, paired: number) => ({ last_seen: now - seen, created: now - paired });
    // This device is looked up and altered, whereas the samples below are added.
    Object.assign(registry.find(firstDeviceId), { name: 'Ada’s phone', account: ada, created: now - 210 * day });
    registry.scopeChoices = [
      { id: 'harbour', name: 'Harbour' },
      { id: 'garden', name: 'Garden' },
      { id: 'bookkeeping', name: 'Bookkeeping' },
    ];
    const samples: Partial<Device>[] = [
      { id: 'tv', name: 'Living-room TV', kind: 'tv', role: 'guest', pause_here: true, ...times(2 * hour, 90 * day) },
      {
        id: 'kitchen',
        name: 'Kitchen tablet',
        kind: 'tablet',
        stage_auto: true,
        ownRules: { notifications: 'quiet' },
        ...times(600, 150 * day),
      },
      {
        id: 'laptop',
        name: 'Work laptop',
        kind: 'computer',
        role: 'admin',
        enrol: true,
        account: ada,
        ...times(day, 200 * day),
      },
      {
        id: 'mats',
        name: 'Mats’s phone',
        kind: 'phone',
        account: 'mats@example.org',
        expires_at: now + 3 * day,
        scope: { projects: ['garden'] },
        ...times(5 * hour, 4 * day),
      },
      { id: 'old-phone', name: 'Old phone', kind: 'phone', account: ada, ...times(64 * day, 400 * day) },
      { id: 'workshop', name: 'Workshop screen', last_seen: 0, created: now - 12 * day },
    ];
    for (const device of samples) registry.add(device);
  },
});
