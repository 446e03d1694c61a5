import { useState } from 'react';
import {
  type AccountChange,
  type AccountProfile,
  fetchMyAccount,
  saveMyAccount,
  updatePairingIdentity,
} from '~/core/api/account/account';
import { ApiError } from '~/core/net/apiError';
import { currentPairingInfo, readCurrentPairing } from '~/core/pairing/pairings';
import { translate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';

const currentToken = () => readCurrentPairing()?.token;

const codeOf = (failure?: Error) => (failure instanceof ApiError ? failure.payload.code : undefined);

/** Loads and edits the user's account, and stores each response in the pairing. */
export function useAccount(onChanged: (profile: AccountProfile) => void) {
  const [owner] = useState(currentToken);
  const action = useAction();
  const loaded = useLoad('account', async (signal) => {
    const answer = await fetchMyAccount(signal);
    await keep(answer);
    return answer;
  });

  async function keep(answer: AccountProfile): Promise<void> {
    // The current server has changed meanwhile, so this response is not its account.
    if (currentToken() !== owner) return;
    // The answer does not name the sign-in provider, which stays the same.
    await updatePairingIdentity(answer.email, answer.username, answer.picture, currentPairingInfo()?.issuer);
    onChanged(answer);
  }

  /** Sends a change. `onSaved` returns the note to show. */
  const save = (change: AccountChange, onSaved?: (profile: AccountProfile) => string) =>
    action.run(change.action, async () => {
      const answer = await saveMyAccount(change);
      await keep(answer);
      loaded.setData(answer);
      if (onSaved) action.setNote(onSaved(answer));
    });

  const { running: saving, note, error } = action;
  return {
    loaded,
    profile: loaded.data,
    saving,
    note,
    error: codeOf(error) === 'site_owner' ? translate('profile.deleteOwner') : error?.message,
    signedOff: [error, loaded.error].some((failure) => codeOf(failure) === 'sign_in_again'),
    save,
    /** Shows a validation error, or clears the last result when called without text. */
    report: (problem?: string) => (problem ? action.setError(problem) : action.setNote()),
  };
}

export type Account = ReturnType<typeof useAccount>;
