/*
 * Lists social sites with their sign-in pages and setting labels, and derives the plain list of
 * sites from it.
 */
import { siteHost } from '~/core/native/sites/readIt';
import type { TextKey } from '~/i18n/runtime';

/**
 * Takes the site from the sign-in address itself, so the two cannot drift apart.
 */
const social = (signInPage: string, label: TextKey) => ({ site: siteHost(signInPage), signInPage, label });

/** The social sites whose pages the app opens signed in. */
export const socialSites = [
  social('https://www.facebook.com/', 'settings.facebookInApp'),
  social('https://www.instagram.com/', 'settings.instagramInApp'),
  social('https://x.com/', 'settings.xInApp'),
  social('https://www.linkedin.com/', 'settings.linkedinInApp'),
  social('https://www.reddit.com/', 'settings.redditInApp'),
];

export const siteSignInSites = socialSites.map(({ site }) => site);
