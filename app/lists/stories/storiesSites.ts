import { facebookSite, instagramSite } from '~/core/native/sites/readIt';
import type { TraySource } from '~/core/native/sites/storiesTray';
import type { TextKey } from '~/i18n/runtime';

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
export const isLoginWall = (address: string) => /\/(login|checkpoint|challenge|accounts\/suspended)\b/i.test(address);
