import type { BrowserContext } from 'playwright';
import { signInReturnPage } from '~/core/model/buildSettings';

const issuer = 'https://id.test';

/** The provider's entry in the answer of GET `/enrol`. */
export const signInAccount = { issuer, authorization_endpoint: `${issuer}/sign-in`, client_id: 'mivora' };

/** The page of the app that a sign-in began on; its address is part of `state`. */
function returnAddress(answer: URLSearchParams): URL {
  const state = answer.get('state') ?? '';
  const page = new URL(Buffer.from(state.split('~')[1] ?? '', 'base64url').toString());
  page.search = String(new URLSearchParams({ auth_code: answer.get('code') ?? '', auth_state: state }));
  return page;
}

/**
 * Fakes an identity provider, where the user only has to click "Agree", and the web page that redirects back to the app.
 * Returns the queries of the provider's requests.
 */
export async function fakeSignInProvider(context: BrowserContext): Promise<URLSearchParams[]> {
  const queries: URLSearchParams[] = [];
  await context.route(`${issuer}/sign-in?*`, (route) => {
    const { searchParams } = new URL(route.request().url());
    queries.push(searchParams);
    const answer = new URLSearchParams({ code: 'granted', state: searchParams.get('state') ?? '' });
    const link = `<a href="${searchParams.get('redirect_uri')}?${answer}">Agree</a>`;
    return route.fulfill({ contentType: 'text/html', body: link });
  });
  await context.route(`${signInReturnPage}?*`, (route) => {
    const { searchParams } = new URL(route.request().url());
    return route.fulfill({ status: 302, headers: { location: returnAddress(searchParams).href } });
  });
  return queries;
}
