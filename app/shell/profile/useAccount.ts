import { useState } from 'react';
import { type AccountChange, type AccountProfile, fetchMyAccount, saveMyAccount } from '~/core/api/account/account';
import { ApiError } from '~/core/model/apiError';
import { pairingWith } from '~/core/net/routing/byServer';
import { patchPairing } from '~/core/servers/pairings';
import { httpsUrl } from '~/core/servers/serverBase';
import { translate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';

const codeOf = (failure?: Error) => (failure instanceof ApiError ? failure.payload.code : undefined);

/** What the user has typed, but for a password. */
function typedIn(change: AccountChange): string | undefined {
  if (change.action === 'username') return change.username;
  return change.action === 'email' ? change.email : undefined;
}

/** Loads and edits the user's account on a server, and stores each response in the pairing with that server. */
export function useAccount(server: string, onChanged: () => void) {
  const [pairing] = useState(() => pairingWith(server));
  const action = useAction();
  const loaded = useLoad('account', async (signal) => {
    const answer = await fetchMyAccount({ server, signal });
    await keep(answer);
    return answer;
  });

  async function keep({ email, username, picture }: AccountProfile): Promise<void> {
    const identity = { account: email || undefined, username: username || undefined, picture: httpsUrl(picture) };
    if (pairing) await patchPairing(pairing, identity);
    onChanged();
  }

  /** Sends a change. `onSaved` returns the note to show. */
  const save = (change: AccountChange, onSaved?: (profile: AccountProfile) => string) => {
    const send = async () => {
      const answer = await saveMyAccount(change, { server });
      await keep(answer);
      loaded.setData(answer);
      if (onSaved) action.setNote(onSaved(answer));
    };
    return action.run(change.action, send, typedIn(change));
  };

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
