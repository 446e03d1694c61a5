/*
 * Describes the settings sections about chats and the services behind them. Two of them have
 * content of their own, the read receipt switch and the site sign-ins; the others are links to
 * separate pages. Their conditions depend on what the server offers, on loaded data or on running
 * in the native app.
 */
import { setReadReceiptDefault } from '~/core/api/settings/settings';
import { siteSignInLabels } from '~/devices/SiteSignIns';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { SiteSignInsSection, siteSignInTexts } from '~/settings/sections/SiteSignInsSection';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

const messagesTexts = ['settings.messages', 'settings.readOnOpenHint', 'settings.readOnOpen'] as const;

/** Whether a chat counts as read on its network when it is opened, or only with a reply. */
function Messages() {
  const t = useTexts(messagesTexts);
  const { current: server, readReceipts } = useSettings();
  const { value, change, error } = readReceipts;
  // Before the setting is known there is no switch, since either position would be a guess.
  if (!value) return null;
  const choose = (on: boolean) => {
    const mode = on ? 'open' : 'reply';
    // The new value is passed along with the request that stores it on the current server:
    // switching off hands over 'reply' and sends the same.
    change({ mode }, () => setReadReceiptDefault(mode, { server }));
  };
  return (
    <Section title={t('settings.messages')} hint={t('settings.readOnOpenHint')}>
      <SwitchRow label={t('settings.readOnOpen')} checked={value.mode === 'open'} error={error} onChange={choose} />
    </Section>
  );
}

export const chatsSections: SettingsSection[] = [
  {
    id: 'messages',
    words: messagesTexts,
    needs: ({ readReceipts }) => [readReceipts.load],
    shows: ({ readReceipts }) => readReceipts.value,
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
    // Where the server offers no bridges the list is empty, so the section does not depend on a
    // load that has no use there.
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
