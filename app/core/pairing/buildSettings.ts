/** What differs between builds of the app: each can be set when the page is built. */
const setting = (name: string, fallback: string): string => import.meta.env?.[`VITE_${name}`] ?? fallback;

/** The hosts that serve the app for everybody: a page from there has no server of its own beside it. */
export const hostedAppHosts = setting('HOSTED_APP_HOSTS', '').split(',').filter(Boolean);

/** Stands for the demo server. No network resolves it. */
export const demoServerBase = setting('DEMO_BASE', 'https://demo.invalid');

/** The domain of the private network whose names count as local. */
export const tailnetDomain = setting('TAILNET_DOMAIN', 'ts.net');

/** Where an identity provider sends a browser after a sign-in; that page hands the result to the pairing screen. */
export const signInReturnPage = setting('SIGN_IN_RETURN', 'https://mivora.example/auth');

/** Where a device without any address meets a phone that lets it in. */
export const publicRelayBase = setting('RELAY_BASE', 'https://relay.mivora.example');
