import * as v from 'valibot';
import { callParsed, hasPlugin, hasPluginMethod, isNative, registerNativePlugin } from '~/core/device/bridge';
import { parseUrl } from '~/core/servers/serverBase';
import { field, flag, list, record, text } from '~/lib/data/fields';
import { mergeUnique } from '~/lib/data/lists';
import { storedStore, useStore } from '~/lib/store';

/** The shell's own web view, in which the user signs in to other sites. `done` labels its closing key. */
interface ReadIt {
  signIn(request: { url: string; done: string; desktop?: boolean }): Promise<unknown>;
  signOut(request: { sites: string[] }): Promise<unknown>;
  status(request: { sites: string[] }): Promise<unknown>;
  readPage(request: { url: string }): Promise<unknown>;
  authorize(request: { url: string; until: string; done: string }): Promise<unknown>;
}

const plugin = registerNativePlugin<ReadIt>('ReadIt');

/** The keys of the signed-in sites, in the order in which they were added. */
const sites = storedStore('mivora.readIt.sites', list(v.string()), []);

export const facebookSite = 'facebook.com';
export const instagramSite = 'instagram.com';

export const readItAvailable = isNative;

/** The key that a site's web, mobile and bare addresses share; empty when the text is no address. */
export const siteHost = (address: string) => parseUrl(address)?.hostname.replace(/^(www|m|mobile)\./, '') ?? '';

export const signedInSites = sites.get;
export const useSignedInSites = () => useStore(sites);

export function isSignedInTo(address: string): boolean {
  const site = siteHost(address);
  return site !== '' && sites.get().includes(site);
}

function recordSignIn(site: string, signedIn: boolean): void {
  sites.set((known) => (signedIn ? mergeUnique(known, [site]) : known.filter((other) => other !== site)));
}

/** Asks the shell which of the stored and the given sites are signed in. Returns the stored ones that no longer are. */
export async function refreshSiteSignIns(also = [facebookSite]): Promise<string[]> {
  const before = sites.get();
  const asked = mergeUnique(before, also);
  const signedIn = await callParsed(null, field('signedIn', record(flag)), () => plugin.status({ sites: asked }));
  if (!signedIn) return [];
  // A site that was added meanwhile was not asked about, and stays.
  const known = mergeUnique(asked, sites.get());
  sites.set(known.filter((site) => signedIn[site] === true || !asked.includes(site)));
  return before.filter((site) => signedIn[site] !== true);
}

/** Opens a site's front page for signing in. The site counts as signed in until a refresh says otherwise. */
export async function signInToSite(address: string, done: string): Promise<void> {
  await plugin.signIn({ url: `https://${new URL(address).hostname}/`, done });
  recordSignIn(siteHost(address), true);
}

export async function signOutOfSite(site: string): Promise<void> {
  await plugin.signOut({ sites: [site] });
  recordSignIn(site, false);
}

/** Opens a page for signing in, and records nothing. */
export async function openSignInPage(url: string, done: string): Promise<void> {
  await plugin.signIn({ url, done });
}

/** Opens a page with the stored sign-ins. Returns the address that showed when the user closed it, if known. */
export async function openSiteWindow(url: string, done: string, { desktop = false } = {}): Promise<string> {
  return v.parse(v.fallback(field('url', text), ''), await plugin.signIn({ url, done, desktop }));
}

/** Loads a page with the stored sign-ins, and returns the shell's capture of it unchanged. */
export const readSitePage = (url: string) => plugin.readPage({ url });

export const canAuthorizeInSite = () => hasPlugin('ReadIt') && hasPluginMethod('ReadIt', 'authorize');

const reached = v.object({ reached: v.literal(true), url: v.pipe(v.string(), v.nonEmpty()) });

/** Shows an authorisation page until it leads to `until`. Returns the address reached; none when it was closed before. */
export async function authorizeInSite(url: string, until: string, done: string): Promise<string | undefined> {
  const answer = await plugin.authorize({ url, until, done });
  return v.is(reached, answer) ? answer.url : undefined;
}
