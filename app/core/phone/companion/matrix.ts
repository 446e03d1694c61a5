import * as v from 'valibot';
import { errorText } from '~/core/model/apiError';
import { flag, maybe, number, text, texts } from '~/lib/data/fields';
import { askCompanion, hasCompanionMethod } from './bridges';
import { waitForCompanion } from './starting';
import { companionHasVersion } from './state';

const matrixStatus = v.object({
  ok: flag,
  /** A code and a text for why it is not. */
  ...texts('reason', 'error'),
  signed_in: flag,
  verified: flag,
  ...texts('user_id', 'device_id', 'device_name'),
  /** The version of the account's key backup, empty when it has none. */
  key_backup: text,
  copy: maybe(v.object({ on: flag, behind: flag, copied: number, last_pass: maybe(number), last_error: text })),
});

/** The phone as a device of the user's own Matrix account, to which it copies its chats encrypted. */
export type MatrixStatus = v.InferOutput<typeof matrixStatus>;

export const hasPhoneMatrix = async () => hasCompanionMethod('matrixStatus') && companionHasVersion(6);

type MatrixMethod = 'matrixStatus' | 'matrixSignIn' | 'matrixVerify' | 'matrixSignOut';

async function ask(method: MatrixMethod, request?: object): Promise<MatrixStatus> {
  try {
    const read = async () => v.parse(matrixStatus, await askCompanion(method, request));
    return await waitForCompanion(read, ({ ok, error }) => (ok ? '' : error));
  } catch (error) {
    return v.parse(matrixStatus, { ok: false, error: errorText(error) });
  }
}

export const phoneMatrixStatus = () => ask('matrixStatus');

/** The password goes straight to the companion: it is kept and logged nowhere, like the key of `phoneMatrixVerify`. */
export const phoneMatrixSignIn = (credentials: { user_id: string; password: string }) =>
  ask('matrixSignIn', { json: JSON.stringify(credentials) });
export const phoneMatrixVerify = (key: string) => ask('matrixVerify', { key });
export const phoneMatrixSignOut = () => ask('matrixSignOut');
