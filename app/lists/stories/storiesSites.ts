import * as v from 'valibot';
import {
  facebookSite,
  instagramSite,
  openSiteWindow,
  refreshSiteSignIns,
  signedInSites,
  signInToSite,
} from '~/core/native/sites/readIt';
import type { TraySource } from '~/core/native/sites/storiesTray';
import type { TextKey } from '~/i18n/runtime';
import { list } from '~/lib/data/fields';
import { storedStore } from '~/lib/store';

export interface StoriesSite {
  site: string;
  label: TextKey;
  mark: string;
  storiesPage: string;
  signInPage: string;
  /** Labels a link to the site's own app, for when its stories do not open here. */
  openOutside?: TextKey;
  /** Given when the shell can draw the site's own row of stories. */
  tray?: Omit<TraySource, 'site'>;
}

/** The sites whose stories open inside the app. */
export const storiesSites: StoriesSite[] = [
  {
    site: facebookSite,
    label: 'chats.storiesFacebook',
    mark: 'f',
    storiesPage: 'https://m.facebook.com/stories/',
    signInPage: 'https://www.facebook.com/',
    tray: {
      url: 'https://m.facebook.com/',
      selectors: [
        '[data-pagelet*="Stories" i]',
        '[aria-label="Stories" i]',
        '[aria-label*="stories tray" i]',
        '#stories_tray',
        '[data-sigil*="stories-tray"]',
        '[data-sigil*="story-tray"]',
      ],
    },
  },
  {
    site: instagramSite,
    label: 'chats.storiesInstagram',
    mark: 'ig',
    storiesPage: 'https://www.instagram.com/',
    signInPage: 'https://www.instagram.com/',
    openOutside: 'chats.storiesOpenInstagram',
  },
];

/** Whether an address is a page that asks the user to sign in or to prove who they are. */
const isLoginWall = (address: string) => /\/(login|checkpoint|challenge|accounts\/suspended)\b/i.test(address);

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
