import { useEffect, useEffectEvent, useState } from 'react';
import { type AccountChange, type AccountProfile, fetchMyAccount, saveMyAccount } from '~/core/api/account/account';
import { ApiError } from '~/core/net/apiError';
import { updatePairingIdentity } from '~/core/pairing/identity';
import { currentPairingInfo, readCurrentPairing } from '~/core/pairing/pairings';
import { translate } from '~/i18n/runtime';

const currentToken = () => readCurrentPairing()?.token;

function failureText(failure: unknown): string {
  if (!(failure instanceof ApiError)) return translate('profile.failed');
  const { code, error } = failure.payload;
  if (code === 'site_owner') return translate('profile.deleteOwner');
  return typeof error === 'string' && error ? error : failure.message;
}

/** Loads and edits the user's account, and stores each response in the pairing. */
export function useAccount(onChanged: (profile: AccountProfile) => void) {
  const [owner] = useState(currentToken);
  const [profile, setProfile] = useState<AccountProfile>();
  const [saving, setSaving] = useState<AccountChange['action']>();
  const [note, setNote] = useState('');
  const [error, setError] = useState('');
  const [signedOff, setSignedOff] = useState(false);

  async function apply(answer: AccountProfile): Promise<void> {
    // The current server has changed meanwhile, so this response is not its account.
    if (currentToken() !== owner) return;
    setProfile(answer);
    // The answer does not name the sign-in provider, which stays the same.
    await updatePairingIdentity(answer.email, answer.username, answer.picture, currentPairingInfo()?.issuer);
    onChanged(answer);
  }

  function fail(failure: unknown): void {
    if (failure instanceof ApiError && failure.payload.code === 'sign_in_again') setSignedOff(true);
    else setError(failureText(failure));
  }

  const loaded = useEffectEvent(apply);
  const notLoaded = useEffectEvent(fail);
  useEffect(() => {
    const closing = new AbortController();
    fetchMyAccount(closing.signal)
      .then((answer) => loaded(answer))
      .catch((failure) => closing.signal.aborted || notLoaded(failure));
    return () => closing.abort();
  }, []);

  /** Sends a change. `onSaved` returns the note to show. */
  async function save(change: AccountChange, onSaved?: (profile: AccountProfile) => string): Promise<void> {
    setSaving(change.action);
    setError('');
    setNote('');
    try {
      const answer = await saveMyAccount(change);
      await apply(answer);
      if (onSaved) setNote(onSaved(answer));
    } catch (failure) {
      fail(failure);
    }
    setSaving(undefined);
  }

  /** Shows a validation error, or clears the last result when called without text. */
  function report(problem = ''): void {
    setNote('');
    setError(problem);
  }

  return { profile, saving, note, error, signedOff, save, report };
}

export type Account = ReturnType<typeof useAccount>;
