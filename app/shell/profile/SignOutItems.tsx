/*
 * Offers signing out in two steps: a single menu item, then a question with one item to cancel and
 * one to confirm. The `question` text doubles as the state, since an empty one means that nothing
 * has been asked yet. Both steps run through the same `useAction`, whose `busy` marks the items.
 */
import { type ComponentProps, useState } from 'react';
import { hasUnsent, signOutOf } from '~/core/pairing/forgetServer';
import { currentPairingInfo } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { signOutNote } from './SignOutNote';

function SignOutItem({ busy, ...rest }: ComponentProps<typeof MenuItem> & { busy: boolean }) {
  const label = useTranslate()('profile.signOut');
  return (
    <MenuItem aria-busy={busy || undefined} aria-label={busy ? label : undefined} {...rest}>
      {busy ? '…' : label}
    </MenuItem>
  );
}

/** Signs out after a confirmation. Another paired server becomes the current one. */
export function SignOutItems({ onSignedOut }: { onSignedOut: () => void }) {
  const t = useTranslate();
  const [question, setQuestion] = useState('');
  const action = useAction();
  const { busy } = action;

  if (!question) {
    // Unsent content is looked up before asking, so that the question can warn of its loss.
    // Otherwise `filter` drops the second sentence.
    const ask = async () => {
      const loses = await hasUnsent();
      setQuestion([t('profile.signOutAsk'), loses && t('profile.signOutLoses')].filter(Boolean).join(' '));
    };
    return <SignOutItem busy={busy} data-testid="profile-signout" onClick={() => action.run('ask', ask)} />;
  }
  const signOut = async () => {
    // Read before signing out, because afterwards another pairing may be the current one.
    const id = currentPairingInfo()?.device_id ?? '';
    // The note is set only when `signOutOf` gives a falsy result; `onSignedOut` runs either way.
    if (!(await signOutOf({ revokes: true }))) signOutNote.set(t('settings.unpaired', { id }));
    onSignedOut();
  };
  // Cancel takes the focus, so a second press of Enter backs out.
  return (
    <fieldset>
      <legend className="profile-ask">{question}</legend>
      <MenuItem autoFocus waits={busy} onClick={() => setQuestion('')}>
        {t('profile.cancel')}
      </MenuItem>
      <SignOutItem
        busy={busy}
        className="danger"
        data-testid="profile-signout-yes"
        onClick={() => action.run('signOut', signOut)}
      />
      <ActionNote of={action} />
    </fieldset>
  );
}
