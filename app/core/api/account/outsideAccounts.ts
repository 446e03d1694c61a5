import * as v from 'valibot';
import { get, post, rawAnswer, slow, whereShown } from '~/core/net/call';
import type { RequestOptions } from '~/core/net/request';
import { flags, maybe, text, texts, unlessFalse } from '~/lib/data/fields';

/** Accounts of other services that the server uses for the user. */
const signInPage = v.object({ url: text });

export const startSpotifyLogin = (server: string) =>
  post('/accounts/spotify/start', {}, signInPage, { ...slow, server });
export const signOutSpotify = (server: string) => post('/accounts/spotify/signout', {}, rawAnswer, { server });

/** Starts the sign-in for the server as a speaker. It ends at a URL that the user pastes back. */
export const startSpeakerLogin = (server: string) =>
  post('/accounts/spotify-speaker/start', {}, signInPage, { ...slow, server });
export const finishSpeakerLogin = (address: string, server: string) =>
  post('/accounts/spotify-speaker/finish', { address }, rawAnswer, { ...slow, server });
export const signOutSpeaker = (server: string) => post('/accounts/spotify-speaker/signout', {}, rawAnswer, { server });

/** Seconds until the next poll, if the server specifies it. */
const interval = maybe(v.number());

const traktLogin = v.object({
  /** "device": a code to enter at `verification_url`; "pkce": the page at `url`. */
  flow: text,
  ...texts('user_code', 'verification_url', 'url', 'redirect_uri'),
  interval,
});
export type TraktLogin = v.InferOutput<typeof traktLogin>;

const traktAccount = v.object({ ...flags('set_up', 'signed_in'), user: text, pending: maybe(traktLogin) });
export type TraktAccount = v.InferOutput<typeof traktAccount>;

export const fetchTraktAccount = (signal?: AbortSignal) => get('/accounts/trakt', traktAccount, signal);
export const startTraktLogin = () => post('/accounts/trakt/start', {}, traktLogin, { ...slow, ...whereShown });
export const finishTraktLogin = (address?: string, options: RequestOptions = {}) =>
  post('/accounts/trakt/finish', { address }, v.object({ ...flags('signed_in'), user: text, interval }), {
    ...slow,
    ...whereShown,
    ...options,
  });
export const signOutTrakt = () =>
  post('/accounts/trakt/signout', {}, v.object({ ...traktAccount.entries, set_up: unlessFalse }), whereShown);
