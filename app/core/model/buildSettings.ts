/** Settings that can be overridden at build time. */
const setting = (name: string, fallback: string): string => import.meta.env?.[name] ?? fallback;

/** Public hosts of the app: a page served from them has no server on the same host. */
export const hostedAppHosts = setting('VITE_HOSTED_APP_HOSTS', '').split(',').filter(Boolean);

/** A placeholder address for the demo server; it never resolves. */
export const demoServerBase = setting('VITE_DEMO_BASE', 'https://demo.invalid');

/** The domain of the private network whose names count as local. */
export const tailnetDomain = setting('VITE_TAILNET_DOMAIN', 'ts.net');

/** Where an identity provider sends a browser after a sign-in; that page hands the result to the pairing screen. */
export const signInReturnPage = setting('VITE_SIGN_IN_RETURN', 'https://mivora.example/auth');

/** The relay through which a phone can approve a device that knows no server address. */
export const publicRelayBase = setting('VITE_RELAY_BASE', 'https://relay.mivora.example');

/** The script that installs a server on a phone, and the listings of the two apps that it runs in. */
export const installerUrl = setting('VITE_INSTALLER', 'https://mivora.example/install');
export const termuxListing = setting('VITE_TERMUX_LISTING', 'https://f-droid.org/packages/com.termux/');
export const termuxBootListing = setting('VITE_TERMUX_BOOT_LISTING', 'https://f-droid.org/packages/com.termux.boot/');

/** The styles of the map. The credit line under a map names the service behind the defaults. */
export const lightMapStyle = setting('VITE_MAP_STYLE_LIGHT', 'https://tiles.openfreemap.org/styles/liberty');
export const darkMapStyle = setting('VITE_MAP_STYLE_DARK', 'https://tiles.openfreemap.org/styles/dark');

/** The site whose practices play in a player of its own. */
export const insightTimerOrigin = setting('VITE_INSIGHT_TIMER_ORIGIN', 'https://insighttimer.com');

/** Where the media sheets look things up. The query is appended to each address. */
export const webSearchUrl = setting('VITE_WEB_SEARCH', 'https://duckduckgo.com/?q=');
export const lyricsSearchUrl = setting('VITE_LYRICS_SEARCH', 'https://genius.com/search?q=');
export const bookSearchUrl = setting('VITE_BOOK_SEARCH', 'https://www.goodreads.com/search?q=');
export const bookSiteName = setting('VITE_BOOK_SITE_NAME', 'Goodreads');

/** The pages where each assistant takes a custom connector. */
export const connectorPages = {
  claude: setting('VITE_CONNECTORS_CLAUDE', 'https://claude.ai/settings/connectors'),
  chatGpt: setting('VITE_CONNECTORS_CHATGPT', 'https://chatgpt.com/#settings/Connectors'),
  gemini: setting('VITE_CONNECTORS_GEMINI', 'https://gemini.google.com/apps'),
  leChat: setting('VITE_CONNECTORS_LE_CHAT', 'https://chat.mistral.ai/'),
};

/** The source repository's address, ending in owner/name, and whom to write to. The About page omits what is not set. */
export const sourceRepository = setting('VITE_SOURCE_REPOSITORY', '');
export const contactMail = setting('VITE_CONTACT_MAIL', '');
