import { UserRound } from 'lucide-react';
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { fetchMe, updatePairingIdentity } from '~/core/api/account/account';
import { onServerBack } from '~/core/net/routing/serverStatus';
import { useCurrentPairing } from '~/core/pairing/pairingHooks';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { oncePerMinute } from '~/lib/async/oncePerMinute';
import './profile.css';

/** What the user is called; empty when the server has not said who they are. */
const shownName = ({ username = '', account = '' }: { username?: string; account?: string }) =>
  username || account.replace(/@.*/s, '');

const refresh = oncePerMinute(async () => {
  const me = await fetchMe();
  if (me) await updatePairingIdentity(me.account, me.username, me.picture, me.issuer);
});

/** Refreshes the user's identity from the current server, at most once a minute for the whole page. */
function useIdentityRefresh(server: string | undefined, onRefreshed: () => void): void {
  const refreshed = useEffectEvent(onRefreshed);
  useEffect(() => {
    let shown = true;
    if (server) void refresh(server).then(() => shown && refreshed());
    return () => {
      shown = false;
    };
  }, [server]);
}

const LazyProfileMenu = lazyPart(async () => (await import('./ProfileMenu')).ProfileMenu);
const LazyProfileSheet = lazyPart(async () => (await import('./ProfileSheet')).ProfileSheet);

/** The signed-in user at the end of a page's header, with the profile menu. Compact, it leaves out the name. */
export function UserChip({ compact = false }: { compact?: boolean }) {
  const t = useTranslate();
  const chip = useRef<HTMLButtonElement>(null);
  const [open, setOpen] = useState<'menu' | 'sheet'>();
  const [failedPicture, setFailedPicture] = useState('');
  const identity = useCurrentPairing();
  const currentBase = useCurrentServerBase();
  const base = identity?.server.base || currentBase;
  useIdentityRefresh(identity ? base : '', () => setFailedPicture(''));
  useEffect(() => onServerBack(() => setFailedPicture('')), []);
  if (!identity) return null;

  const { account = '', issuer } = identity;
  const name = shownName(identity);
  const picture = identity.picture === failedPicture ? '' : (identity.picture ?? '');
  const label = name ? t('settings.signedInAs', { account: account || name }) : t('profile.menu');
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
          name={name}
          account={account}
          picture={picture}
          editable={Boolean(name && issuer)}
          base={base}
          onEdit={() => setOpen('sheet')}
          onClose={close}
        />
      )}
      {open === 'sheet' && <LazyProfileSheet onClose={close} onChanged={() => setFailedPicture('')} />}
    </>
  );
}
