import * as v from 'valibot';
import { openSiteWindow, refreshSiteSignIns, signedInSites, signInToSite } from '~/core/native/sites/readIt';
import { list } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';
import { isLoginWall, type StoriesSite, storiesSites } from './storiesSites';

/** The sites whose stories did not open in the app the last time. */
export const walledSites = storedStore('mivora.stories.wall', list(v.string()), []);

export const setWall = (site: string, walled: boolean) =>
  walledSites.set((sites) => [...sites.filter((other) => other !== site), ...(walled ? [site] : [])]);

export const refreshStoriesSignIns = () => refreshSiteSignIns(storiesSites.map(({ site }) => site));

/** Opens a site's stories, or first its sign-in, and notes whether that got the user in. */
export async function openStories({ site, storiesPage, signInPage }: StoriesSite, done: string): Promise<void> {
  const isSignedIn = () => signedInSites().includes(site);
  try {
    if (isSignedIn()) {
      setWall(site, isLoginWall(await openSiteWindow(storiesPage, done)));
      await refreshStoriesSignIns();
    } else {
      await signInToSite(signInPage, done);
      await refreshStoriesSignIns();
      setWall(site, !isSignedIn());
    }
  } catch {
    await refreshStoriesSignIns();
  }
}
