import type { ReactNode } from 'react';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { dotted } from '~/lib/text';
import { setAccountHidden, useHiddenAccounts } from '~/sessions/chats/accounts';
import { Key } from '~/shell/ui/Key';
import { isLoginUp, loginNeedsYou } from './knownBridges';

interface AccountRowProps {
  name: string;
  state: string;
  stateLabel: string;
  details: string[];
  avatar?: ReactNode;
  /** Further lines, and the account's keys. */
  children: ReactNode;
}

/** An account that is signed in to a chat network, on the server or on the phone. */
export const AccountRow = ({ name, state, stateLabel, details, avatar, children }: AccountRowProps) => (
  <li className={classNames('ui-row bridge-account', loginNeedsYou(state) && 'down')} data-testid="bridge-account">
    <div className="bridge-account-head">
      {avatar}
      <span className="bridge-account-name">{name}</span>
      <span className="bridge-account-state">
        <span className={classNames('dot', isLoginUp(state) && 'live')} /> {stateLabel}
      </span>
    </div>
    {details.length > 0 && <p className="hint">{dotted(...details)}</p>}
    {children}
  </li>
);

/** Hides an account's chats from the lists, or shows them again. */
export function ChatsToggle({ account }: { account: string }) {
  const t = useTranslate();
  const hidden = useHiddenAccounts().has(account);
  if (!account) return null;
  return (
    <Key on={hidden} aria-pressed={hidden} onClick={() => setAccountHidden(account, !hidden)}>
      {t(hidden ? 'bridges.showInChats' : 'bridges.hideFromChats')}
    </Key>
  );
}
