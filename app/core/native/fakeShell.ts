type Payload = Record<string, unknown>;

/** What the shell's plugins answer: a value, or a function that gives one or throws. */
type FakePlugins = Record<string, Record<string, unknown>>;

interface FakeShell {
  /** Change an answer here at any time; a method that is added later stays unknown to the page. */
  plugins: FakePlugins;
  /** What the page has called, such as `['Screen.header', { text: 'Garden' }]`. */
  calls: [method: string, request: unknown][];
  /** How many listeners an event has. */
  listening(plugin: string, event: string): number;
  fire(plugin: string, event: string, payload?: Payload): void;
}

/**
 * Puts a phone shell with the given plugins around the page. It must stand there before the wrappers load: a test
 * imports them dynamically after it. The function stands alone, so that a journey can hand it to the page with plain
 * answers (`addInitScript`) and find the shell there as `fakeShell`.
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
