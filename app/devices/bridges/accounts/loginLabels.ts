/*
 * Turns a bridge login into display text: a translated state, a name, and the details that set the
 * account apart. The name is worked out first, since the details of a server login must not repeat
 * it. Logins on the phone take a simpler path that filters out empty parts but not duplicates.
 */
import type { BridgeLogin } from '~/core/api/people/bridges';
import type { PhoneLogin } from '~/core/phone/companion/accounts';
import { labelFrom } from '~/i18n/labelFrom';
import type { Translate } from '~/i18n/runtime';

const stateLabels = {
  CONNECTED: 'bridges.stateConnected',
  CONNECTING: 'bridges.stateConnecting',
  BACKFILLING: 'bridges.stateBackfilling',
  TRANSIENT_DISCONNECT: 'bridges.stateTransient',
  BAD_CREDENTIALS: 'bridges.stateBadCredentials',
  LOGGED_OUT: 'bridges.stateLoggedOut',
  UNKNOWN_ERROR: 'bridges.stateError',
} as const;

export const loginStateLabel = (t: Translate, state: string) => labelFrom(t, stateLabels, state);

/**
 * A profile's name wins over the login's own, and the id is the last resort. Trimming comes after
 * the choice, so a name of blanks is still chosen and ends up empty.
 */
export const loginName = ({ profile, name, id }: BridgeLogin) => (profile?.name || name || id).trim();

const asHandle = (username: string) => (!username || username.startsWith('@') ? username : `@${username}`);

/** What else tells whose account a login on the server is, each thing once. */
export function loginDetails(t: Translate, login: BridgeLogin): string[] {
  const { profile } = login;
  if (!profile) return [];
  const name = loginName(login);
  // The login's own name is a candidate too: it adds something only when the profile's name was
  // shown instead.
  const candidates = [asHandle(profile.username.trim()), profile.phone, profile.email, login.name];
  const details = [...new Set(candidates.map((text) => text.trim()))].filter((text) => text && text !== name);
  const who = profile.signed_in_with.trim();
  const isKnown = !who || who === name || details.includes(who);
  return isKnown ? details : [...details, t('bridges.signedInWith', { who })];
}

/** The same for a login on the phone. */
export function phoneLoginDetails(t: Translate, login: PhoneLogin): string[] {
  const { accountKind, organisation = '', username, phone, email, signedInWith: who } = login;
  const kind = accountKind
    ? [t(accountKind === 'work' ? 'bridges.accountWork' : 'bridges.accountPersonal'), organisation]
    : [];
  const typed = accountKind && !email ? who : t('bridges.signedInWith', { who });
  // A sign-in name equal to the email is dropped, and the filter removes every empty part.
  return [...kind, asHandle(username), phone, email, who && who !== email ? typed : ''].filter(Boolean);
}
