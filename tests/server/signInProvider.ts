import type { BrowserContext } from 'playwright';
import { signInReturnPage } from '~/core/pairing/buildSettings';

const issuer = 'https://id.test';

/** The provider as a server names it to those who want to sign in. */
export const signInAccount = { issuer, authorization_endpoint: `${issuer}/sign-in`, client_id: 'mivora' };

/** The page of the app that a sign-in began on; its address travels in the state. */
function pageBehind(answer: URLSearchParams): URL {
  const state = answer.get('state') ?? '';
  const page = new URL(Buffer.from(state.split('~')[1] ?? '', 'base64url').toString());
  page.search = String(new URLSearchParams({ auth_code: answer.get('code') ?? '', auth_state: state }));
  return page;
}

/**
 * Puts an identity provider before a browser, where the user only has to agree, and the page on the web that takes its
 * answer back to the app. Answers what the provider was asked.
 */
export async function provideSignIn(context: BrowserContext): Promise<URLSearchParams[]> {
  const asked: URLSearchParams[] = [];
  await context.route(`${issuer}/sign-in?*`, (route) => {
    const { searchParams } = new URL(route.request().url());
    asked.push(searchParams);
    const answer = new URLSearchParams({ code: 'granted', state: searchParams.get('state') ?? '' });
    const link = `<a href="${searchParams.get('redirect_uri')}?${answer}">Agree</a>`;
    return route.fulfill({ contentType: 'text/html', body: link });
  });
  await context.route(`${signInReturnPage}?*`, (route) => {
    const { searchParams } = new URL(route.request().url());
    return route.fulfill({ status: 302, headers: { location: pageBehind(searchParams).href } });
  });
  return asked;
}
