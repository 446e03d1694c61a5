import { siteSignInLabels } from '~/devices/SiteSignIns';
import { useAction } from '~/lib/async/useAction';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { SiteSignInsSection, siteSignInTexts } from '~/settings/sections/SiteSignInsSection';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { failuresOf, readsOnOpen, setReadOnOpen } from './readOnOpen';

const messagesTexts = ['settings.messages', 'settings.readOnOpenHint', 'settings.readOnOpen'] as const;

/** Whether a chat counts as read on its network when it is opened, or only with a reply. It holds for all servers. */
function Messages() {
  const t = useTexts(messagesTexts);
  const { data: servers, setData } = useSettings().chatServers;
  const action = useAction();
  if (!servers) return null;
  const choose = (on: boolean) => {
    const job = async () => {
      setData(servers.map((server) => ({ ...server, mode: on ? 'open' : 'reply' })));
      const changed = await setReadOnOpen(servers, on);
      setData(changed);
      // The row shows them; who has left the page is told by the action.
      const failures = failuresOf(changed);
      if (failures) throw new Error(failures);
    };
    return action.run('read on open', job);
  };
  return (
    <Section title={t('settings.messages')} hint={t('settings.readOnOpenHint')}>
      <SwitchRow
        label={t('settings.readOnOpen')}
        checked={readsOnOpen(servers)}
        busy={action.busy}
        error={failuresOf(servers)}
        onChange={choose}
      />
    </Section>
  );
}

export const chatsSections: SettingsSection[] = [
  {
    id: 'messages',
    words: messagesTexts,
    needs: ({ chatServers }) => [chatServers],
    shows: ({ chatServers }) => chatServers.data?.length,
    Content: Messages,
  },
  {
    id: 'contacts',
    followsChoice: true,
    words: ['settings.contacts'],
    shows: ({ offers }) => offers.contacts,
    to: '/settings/contacts',
  },
  {
    id: 'mail',
    words: ['mailSetup.title', 'mailSetup.add', 'mailSetup.intro'],
    shows: ({ offers }) => offers.mail,
    to: '/settings/mail-view',
  },
  {
    id: 'bridges',
    followsChoice: true,
    words: ['bridges.title'],
    needs: ({ bridges, offers }) => (offers.bridges ? [bridges] : []),
    shows: ({ bridges, offers }) => offers.bridges && bridges.data,
    to: '/settings/bridges',
  },
  {
    id: 'personas',
    followsChoice: true,
    words: ['settings.personas'],
    shows: ({ offers }) => offers.personas,
    to: '/settings/personas',
  },
  {
    id: 'sign-ins',
    words: [...siteSignInTexts, ...siteSignInLabels],
    shows: ({ native }) => native,
    Content: SiteSignInsSection,
  },
];
