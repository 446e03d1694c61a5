type Payload = Record<string, unknown>;

/** The results of fake plugin methods: a value, or a function that returns one or throws. */
type FakePlugins = Record<string, Record<string, unknown>>;

interface FakeShell {
  /** Results can be changed at any time, but the page doesn't see methods added later. */
  plugins: FakePlugins;
  /** What the page has called, such as `['Screen.header', { text: 'Garden' }]`. */
  calls: [method: string, request: unknown][];
  /** How many listeners an event has. */
  listening(plugin: string, event: string): number;
  fire(plugin: string, event: string, payload?: Payload): void;
}

/**
 * Installs a fake phone shell with the given plugins. It must be installed before the wrappers load, so tests import
 * them dynamically afterwards. The function is self-contained so that a journey can pass it to `addInitScript` and
 * reach the shell as `fakeShell`.
 */
export function installFakeShell(plugins: FakePlugins = {}): FakeShell {
  const calls: FakeShell['calls'] = [];
  const listeners = new Map<string, { of: string; hear: (payload: Payload) => void }>();
  let registered = 0;

  const shell: FakeShell = {
    plugins,
    calls,
    listening: (plugin, event) => [...listeners.values()].filter(({ of }) => of === `${plugin}.${event}`).length,
    fire(plugin, event, payload = {}) {
      for (const { of, hear } of [...listeners.values()]) if (of === `${plugin}.${event}`) hear(payload);
    },
  };

  const headerOf = ([name, methods]: [string, Payload]) => ({
    name,
    methods: [
      { name: 'addListener' },
      { name: 'removeListener' },
      ...Object.keys(methods).map((method) => ({ name: method, rtype: 'promise' })),
    ],
  });

  const Capacitor = {
    PluginHeaders: Object.entries(plugins).map(headerOf),
    isNativePlatform: () => true,
    convertFileSrc: (path: string) => `${location.origin}/_capacitor_file_${path}`,
    async nativePromise(plugin: string, method: string, request?: unknown) {
      calls.push([`${plugin}.${method}`, request]);
      const answer = plugins[plugin]?.[method];
      return typeof answer === 'function' ? answer(request) : answer;
    },
    nativeCallback(plugin: string, method: string, request: Payload, hear: (payload: Payload) => void) {
      if (method === 'removeListener') return void listeners.delete(String(request.callbackId));
      registered += 1;
      listeners.set(String(registered), { of: `${plugin}.${request.eventName}`, hear });
      return String(registered);
    },
  };
  Object.assign(globalThis, { androidBridge: {}, Capacitor, fakeShell: shell });
  return shell;
}
