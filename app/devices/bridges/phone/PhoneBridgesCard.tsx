import { canPhoneSignOut, phoneAccounts, phoneSignIn } from '~/core/phone/companion/accounts';
import { useCompanionStarting } from '~/core/phone/companion/starting';
import { isCompanionInstalled, openCompanion } from '~/core/phone/companion/state';
import { useTranslate } from '~/i18n/runtime';
import { lazyPart } from '~/lib/async/lazyPart';
import { useLoad } from '~/lib/async/useLoad';
import { useOnReturn } from '~/lib/dom/useOnReturn';
import { dotted } from '~/lib/text';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { PhoneAccountList } from './PhoneAccountList';
import './phone.css';

const LazyPhoneBackupRestore = lazyPart(async () => (await import('./backup/PhoneBackupRestore')).PhoneBackupRestore);
const LazyPhoneSettingsPanel = lazyPart(async () => (await import('./settings/PhoneSettingsPanel')).PhoneSettingsPanel);

/** The networks that the companion app bridges on this phone, with its backup and settings. Absent without it. */
export function PhoneBridgesCard() {
  const t = useTranslate();
  const accounts = useLoad('accounts', phoneAccounts);
  const installed = useLoad('installed', isCompanionInstalled).data;
  const canSignOut = useLoad('canSignOut', canPhoneSignOut).data;
  const starting = useCompanionStarting();
  useOnReturn(accounts.reload);
  if (!accounts.data && !installed) return null;

  const networks = accounts.data?.networks ?? [];
  // A single network shares its card with what concerns all of them.
  const only = networks.length === 1 ? networks[0] : undefined;
  const titleOf = (name?: string) => dotted(name, t('messages.onThisPhone'));
  const accountsOn = (network: (typeof networks)[number]) => (
    <PhoneAccountList network={network} canSignOut={canSignOut === true} onChange={accounts.setData} />
  );

  return (
    <>
      {!only &&
        networks.map((network) => (
          <Section key={network.id} title={titleOf(network.name)} testId="phone-bridges">
            {accountsOn(network)}
          </Section>
        ))}
      <Section title={titleOf(only?.name)} className="phone-bridges" testId="phone-bridges">
        {only && accountsOn(only)}
        {canSignOut === false && <p className="hint">{t('bridges.onPhoneNote')}</p>}
        {starting && <Note>{t('bridges.phoneStarting')}</Note>}
        {canSignOut && (
          <KeyRow>
            <Key onClick={() => phoneSignIn()}>{t('bridges.signInAnother')}</Key>
          </KeyRow>
        )}
        <LazyPhoneBackupRestore />
        <LazyPhoneSettingsPanel />
        {installed && (
          <KeyRow>
            <Key onClick={openCompanion}>{t('bridges.openCompanion')}</Key>
          </KeyRow>
        )}
      </Section>
    </>
  );
}
