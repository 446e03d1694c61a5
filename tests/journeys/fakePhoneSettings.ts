/*
 * Builds the text of a script that gives a page a made-up phone shell. Both functions are turned
 * into source and joined into one call, so the plugins are created in the page and can use nothing
 * from this module. Those made with `plugin` keep their status as JSON in `sessionStorage`, under
 * their name. After a reload the script runs again and finds the earlier settings there.
 */
import { installFakeShell } from '~/core/native/fakeShell';

type Fields = Record<string, unknown>;

/** Plugins that keep their settings across reloads, as the phone does. It runs in the page, so it is self-contained. */
function settingsPlugins() {
  // Saved fields lie over the first ones, and with nothing saved the first ones stand. The merge
  // is shallow: a saved object or list replaces the whole field.
  const read = (name: string, first: Fields): Fields => ({ ...first, ...JSON.parse(sessionStorage[name] ?? '{}') });
  /** Each setter turns its request into the fields of the status that change. */
  const plugin = (name: string, first: Fields, setters: Record<string, (request: Fields) => Fields>) => {
    const method = (change: (request: Fields) => Fields) => (request: Fields) => {
      // The complete status is written before it is read back, so the answer already has the
      // change.
      sessionStorage[name] = JSON.stringify({ ...read(name, first), ...change(request) });
      return read(name, first);
    };
    return Object.fromEntries(Object.entries(setters).map(([key, change]) => [key, method(change)]));
  };
  // Changes no field, so the method just answers with the present status.
  const status = () => ({});
  // `enables('keep')` turns `{ enabled: true }` into `{ keep: true }`.
  const enables = (field: string) => (request: Fields) => ({ [field]: request.enabled });

  return {
    SecureStore: {
      // These entries share `sessionStorage` with the plugins, so a key must differ from names
      // such as “speech”.
      get: ({ key }: Fields) => ({ value: sessionStorage.getItem(String(key)) }),
      set: ({ key, value }: Fields) => sessionStorage.setItem(String(key), String(value)),
      remove: ({ key }: Fields) => sessionStorage.removeItem(String(key)),
    },
    Speech: plugin(
      'speech',
      { enabled: true, listening: '10.0.0.7:8766', port: 8766, calendar: 'off', quietReplies: false, toneSounds: {} },
      {
        status,
        setEnabled: enables('enabled'),
        setQuietReplies: enables('quietReplies'),
        setCalendar: ({ enabled }) => ({ calendar: enabled ? 'on' : 'off' }),
        // Replaces the sounds of all kinds by this one.
        pickToneSound: ({ kind }) => ({ toneSounds: { [String(kind)]: 'Harbour bell' } }),
        clearToneSound: () => ({ toneSounds: {} }),
      },
    ),
    BackgroundNotify: plugin(
      'notifier',
      {
        enabled: true,
        permitted: true,
        alertsNeeds: true,
        alertsWarn: false,
        bubbles: 'light',
        bubblesFloat: true,
        serversOff: [],
      },
      {
        status,
        sync: status,
        setEnabled: enables('enabled'),
        // Takes one level per request: `warn` counts only when `needs` is absent.
        setAlertLevels: ({ needs, warn }) => (needs === undefined ? { alertsWarn: warn } : { alertsNeeds: needs }),
        // The list holds one server at most: switching one off replaces it, and switching one on
        // empties it.
        setServerNotify: ({ server, on }) => ({ serversOff: on ? [] : [server] }),
        setBubbles: ({ mode }) => ({ bubbles: mode }),
      },
    ),
    PhoneLocation: plugin(
      'location',
      { keep: false, alerts: false, locationOn: true, background: true, sites: ['tides.example'] },
      {
        status,
        fetchSites: status,
        removeFetchSite: () => ({ sites: [] }),
        setAsk: enables('ask'),
        setShare: enables('share'),
        setKeep: enables('keep'),
        setRough: enables('rough'),
        setAlerts: enables('alerts'),
      },
    ),
    Screen: plugin('screen', { mode: 'gentle' }, { blackMode: (request) => request }),
    Handoff: plugin(
      'handoff',
      { target: '', apps: [{ package: 'example.player', label: 'Player' }] },
      { state: status, setTarget: (request) => request },
    ),
    ReadIt: { status: { signedIn: { 'facebook.com': true } } },
  };
}

/** An init script: a phone shell with the plugins that the settings page reads and changes. */
export const fakePhoneSettings = `(${installFakeShell})((${settingsPlugins})())`;
