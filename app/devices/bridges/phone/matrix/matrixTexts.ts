/*
 * Puts the companion's Matrix status into words: why a request failed, and how far the encrypted
 * copy has come. Both functions work from the status they are given and keep no state.
 */
import type { MatrixStatus } from '~/core/phone/companion/matrix';
import { shortDateTime } from '~/devices/bridges/shortDateTime';
import { formatNumber, type TextKey, type Translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { dotted } from '~/lib/text';

const reasons: Record<string, TextKey> = {
  bad_password: 'bridges.matrixBadPassword',
  no_homeserver: 'bridges.matrixNoHomeserver',
  no_secret_storage: 'bridges.matrixNoSecretStorage',
  wrong_key: 'bridges.matrixWrongKey',
  already_signed_in: 'bridges.matrixAlreadySignedIn',
  not_signed_in: 'bridges.matrixNotSignedIn',
  homeserver_error: 'bridges.matrixHomeserverError',
  bad_request: 'bridges.matrixBadRequest',
};

/** The line for an answer of the companion that is not ok. */
export function matrixErrorText(t: Translate, { reason, error }: MatrixStatus): string {
  // A known reason such as 'wrong_key' gets its own text, which is then set into the general
  // failure line. An unknown one falls back to the raw error, or to "?" when that is empty too.
  const key = own(reasons, reason);
  const why = error || '?';
  return t('bridges.matrixFailed', { why: key ? t(key, { why }) : why });
}

/** How the encrypted copy stands, and why its last try failed; nothing where no copy is made or wanted. */
export function copyStatus(t: Translate, status: MatrixStatus, wantsCopy: boolean): { line?: string; error?: string } {
  const { copy } = status;
  // Comes first because a wanted copy can't run before this device is signed in and verified,
  // whatever `copy` still says.
  if (wantsCopy && !(status.signed_in && status.verified)) return { line: t('bridges.copyWaits') };
  if (!copy || (!copy.on && !wantsCopy)) return {};
  const running = copy.behind ? 'bridges.copyCatchingUp' : 'bridges.copyOn';
  // `last_pass` is divided by 1,000 to turn milliseconds into seconds: 90,000 becomes 90. A value
  // of 0 or none leaves the time out.
  return {
    line: dotted(
      t(copy.on ? running : 'bridges.copyOff', { n: formatNumber(copy.copied) }),
      copy.last_pass && t('bridges.copyLastPass', { when: shortDateTime(copy.last_pass / 1_000) }),
    ),
    error: copy.last_error && t('bridges.copyError', { why: copy.last_error }),
  };
}
