/*
 * Builds the short texts that describe a chat account: when something happened, its state, its
 * name and the details beside that name. Server logins are trimmed and rid of repeats, and leave
 * out what the name already shows. Phone logins only lose their empty parts.
 */
import type { BridgeLogin } from '~/core/api/people/bridges';
import type { PhoneLogin } from '~/core/phone/companion/accounts';
import { labelFrom } from '~/i18n/labelFrom';
import { formatDate, type Translate } from '~/i18n/runtime';

/** A time in seconds, or a date as text, such as “5 Mar, 9:07”; empty if it is no time. */
export function shortDateTime(time: number | string | undefined): string {
  // Date counts in milliseconds, so 60 seconds become 60,000. A missing time yields an invalid
  // date, which the next line turns into no text, while 0 is still a real time.
  const date = new Date(typeof time === 'number' ? time * 1_000 : (time ?? ''));
  if (Number.isNaN(date.getTime())) return '';
  return formatDate(date, { day: 'numeric', month: 'short', hour: 'numeric', minute: '2-digit' });
}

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

export const loginName = ({ profile, name, id }: BridgeLogin) => (profile?.name || name || id).trim();

const asHandle = (username: string) => (!username || username.startsWith('@') ? username : `@${username}`);

/** What else tells whose account a login on the server is, each thing once. */
export function loginDetails(t: Translate, login: BridgeLogin): string[] {
  const { profile } = login;
  if (!profile) return [];
  const name = loginName(login);
  const candidates = [asHandle(profile.username.trim()), profile.phone, profile.email, login.name];
  // The set keeps the first of equal texts and their order.
  const details = [...new Set(candidates.map((text) => text.trim()))].filter((text) => text && text !== name);
  const who = profile.signed_in_with.trim();
  // If the sign-in address is also the profile's email, it is already among the details and is not
  // repeated.
  const isKnown = !who || who === name || details.includes(who);
  return isKnown ? details : [...details, t('bridges.signedInWith', { who })];
}

/** What a login on the phone shows beside its name. */
export function phoneLoginDetails(t: Translate, login: PhoneLogin): string[] {
  const { accountKind, organisation = '', username, phone, email, signedInWith: who } = login;
  const kind = accountKind
    ? [t(accountKind === 'work' ? 'bridges.accountWork' : 'bridges.accountPersonal'), organisation]
    : [];
  // For a work or personal account without an email, the sign-in name stands bare where the email
  // would be; otherwise it is wrapped in a phrase.
  const typed = accountKind && !email ? who : t('bridges.signedInWith', { who });
  return [...kind, asHandle(username), phone, email, who && who !== email ? typed : ''].filter(Boolean);
}
