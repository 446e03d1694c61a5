/*
 * Draws the button that shows who is signed in to the page's server, and opens the profile menu
 * and, from there, the account sheet. `UserChip` looks up the pairing and shows nothing without
 * one. `Chip` is keyed by the credential, so a new credential starts it with fresh state. Name and
 * picture come from the pairing, and `refresh` asks the server for newer ones.
 */
import { UserRound } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { refreshIdentity } from '~/core/api/account/account';
import { usePageServer } from '~/core/net/pageServer';
import { onServerBack } from '~/core/net/routing/serverStatus';
import type { PairingEntry } from '~/core/servers/pairings';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import { credentialKey, usePairingWith } from './pairingWith';
import './profile.css';

/** What the user is called; empty when the server has not said who they are. */
const shownName = ({ username = '', account = '' }: { username?: string; account?: string }) =>
  username || account.replace(/@.*/s, '');

/** At most once a minute for the whole page. */
const refresh = oncePerMinute((server) => refreshIdentity(server));

/**
 * Dynamic imports keep the menu and the sheet out of the code that the chip itself needs.
 */
const LazyProfileMenu = lazyPart(async () => (await import('./ProfileMenu')).ProfileMenu);
const LazyProfileSheet = lazyPart(async () => (await import('./ProfileSheet')).ProfileSheet);

interface ChipProps {
  server: string;
  pairing: PairingEntry;
  compact: boolean;
}

function Chip({ server, pairing, compact }: ChipProps) {
  const t = useTranslate();
  const chip = useRef<HTMLButtonElement>(null);
  // One value instead of two flags, so the menu and the sheet can't be open together.
  const [open, setOpen] = useState<'menu' | 'sheet'>();
  // Holds the address that failed rather than a flag, so a different picture is tried at once.
  const [failedPicture, setFailedPicture] = useState('');
  // After a refresh the same address gets another try. `void` makes the effect return nothing, as
  // React would take a returned promise for a cleanup.
  useEffect(() => void refresh(server).then(() => setFailedPicture('')), [server]);
  useEffect(() => onServerBack(() => setFailedPicture('')), []);

  const { account, issuer } = pairing;
  const name = shownName(pairing);
  // A picture that failed counts as none. The chip then shows the dot beside a known name, or the
  // person icon without one.
  const picture = pairing.picture === failedPicture ? '' : (pairing.picture ?? '');
  const label = name ? t('settings.signedInAs', { account: account || name }) : t('profile.menu');
  // Without a name there is nothing to write, so the chip takes its compact form even when that
  // wasn't asked for.
  const bare = compact || !name;
  const close = () => setOpen(undefined);
  return (
    <>
      <button
        ref={chip}
        type="button"
        className={bare ? 'user-chip compact' : 'user-chip'}
        aria-haspopup="menu"
        aria-expanded={open === 'menu'}
        aria-label={label}
        title={label}
        data-testid="user-chip"
        onClick={() => setOpen('menu')}
      >
        {picture && (
          <img
            className="user-chip-picture"
            src={picture}
            alt=""
            referrerPolicy="no-referrer"
            data-testid="user-picture"
            onError={() => setFailedPicture(picture)}
          />
        )}
        {!picture && name && <span className="signed-in-dot" />}
        {!picture && !name && <UserRound className="user-chip-person" size="1.25em" aria-hidden />}
        {!bare && <span className="user-chip-name">{name}</span>}
      </button>
      {open === 'menu' && (
        <LazyProfileMenu
          anchor={chip}
          server={server}
          pairing={pairing}
          name={name}
          picture={picture}
          editable={Boolean(name && issuer)}
          onEdit={() => setOpen('sheet')}
          onClose={close}
        />
      )}
      {open === 'sheet' && (
        <LazyProfileSheet server={server} pairing={pairing} onClose={close} onChanged={() => setFailedPicture('')} />
      )}
    </>
  );
}

/**
 * The user at the end of a page's header, as they are signed in to the page's server, with the profile menu. Compact, it
 * leaves out the name.
 */
export function UserChip({ compact = false }: { compact?: boolean }) {
  const server = usePageServer();
  const pairing = usePairingWith(server);
  return pairing && <Chip key={credentialKey(pairing)} server={server} pairing={pairing} compact={compact} />;
}
