/*
 * Shows the account sheet for one server: photo, rows, loading state, messages and closing key, or
 * just a prompt to sign in again once `signedOff` is set. `useAccount` supplies a single account
 * object, which the photo and the rows share, so the outcome of their changes appears as `note` or
 * `error` at the foot of the sheet. `ProfileRows` holds the name of the open row, so at most one
 * is open at a time.
 */
import { useState } from 'react';
import { useNavigate } from 'react-router';
import type { AccountProfile } from '~/core/api/account/account';
import { openExternal } from '~/core/native/links';
import { withQuery } from '~/core/net/call';
import type { PairingEntry } from '~/core/servers/pairings';
import { useTranslate } from '~/i18n/runtime';
import { revealOpened } from '~/lib/dom/layout';
import { Sheet } from '~/shell/overlay/Sheet';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { ProfilePhoto } from './ProfilePhoto';
import { DeleteRow, EmailRow, PasswordRow, type RowName, UsernameRow } from './ProfileRows';
import { type Account, useAccount } from './useAccount';
import './profile.css';

/**
 * The order here is the order on screen. `as const` keeps the names literal, so that they fit
 * `RowName`.
 */
const rows = [
  { name: 'username', Row: UsernameRow },
  { name: 'email', Row: EmailRow },
  { name: 'password', Row: PasswordRow },
  { name: 'delete', Row: DeleteRow },
] as const;

function ProfileRows({ account, profile }: { account: Account; profile: AccountProfile }) {
  const [openRow, setOpenRow] = useState<RowName>();
  const toggle = (name: RowName) => {
    // Without an argument this clears the message of the previous action, which would otherwise
    // seem to belong to the row being opened.
    account.report();
    setOpenRow(openRow === name ? undefined : name);
  };
  // A save may finish after the user has moved on. If the username is saved and the email row
  // opened meanwhile, `now` is 'email' and that row stays open; the updater reads the state of
  // that moment, not the one from when the save began.
  return (
    <div className="profile-rows">
      {rows.map(({ name, Row }) => (
        <Row
          key={name}
          account={account}
          profile={profile}
          open={openRow === name}
          onToggle={() => toggle(name)}
          onSaved={() => setOpenRow((now) => (now === name ? undefined : now))}
        />
      ))}
    </div>
  );
}

interface ProfileSheetProps {
  /** The server that keeps the account. */
  server: string;
  pairing: PairingEntry;
  onClose: () => void;
  onChanged: () => void;
}

/** The sheet for viewing and editing the user's account on a server. */
export function ProfileSheet({ server, pairing, onClose, onChanged }: ProfileSheetProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const account = useAccount(server, onChanged);
  const { loaded, profile, note, error, signedOff } = account;
  // The current pairing is renewed on the plain pairing page. For another one, the query has to
  // name the server.
  const signInAgain = () => {
    onClose();
    void navigate(pairing.current ? '/pairing' : withQuery('/pairing', { server: pairing.server.base, add: 1 }));
  };

  // `revealOpened` is a ref callback with a stable identity, so React calls it when the error
  // paragraph appears, not when only its text changes.
  return (
    <Sheet label={t('profile.edit')} className="profile-sheet" testId="profile-sheet" onClose={onClose}>
      {signedOff ? (
        <>
          <p>{t('profile.signInAgain')}</p>
          <Key look="primary" onClick={signInAgain}>
            {t('profile.signInAgainButton')}
          </Key>
        </>
      ) : (
        <>
          {profile && (
            <>
              <ProfilePhoto account={account} profile={profile} />
              <ProfileRows account={account} profile={profile} />
            </>
          )}
          <LoadState of={loaded} loadingText={t('profile.loading')} />
          <p className="profile-note" role="status">
            {note}
          </p>
          {error && (
            <p ref={revealOpened} className="profile-error" role="alert">
              {error}
            </p>
          )}
          <div className="profile-foot">
            {profile?.edit && (
              <Key look="link" onClick={() => openExternal(profile.edit ?? '')}>
                {t('profile.more')} <span aria-hidden="true">↗</span>
              </Key>
            )}
            <Key onClick={onClose}>{t('profile.done')}</Key>
          </div>
        </>
      )}
    </Sheet>
  );
}
