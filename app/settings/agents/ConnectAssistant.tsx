/*
 * Offers a key for each assistant, which copies the server's connector link and opens the page
 * where that assistant takes it. The text below then changes from general steps to those for the
 * assistant whose link was copied. A secret link is preferred over the plain one, and its presence
 * also picks the wording. Nothing is shown until the connector has loaded.
 */
import { connectorPages } from '~/core/buildSettings';
import { openExternal } from '~/core/native/links';
import { useServersInUse } from '~/core/pairing/pairingHooks';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { copyAtOnce } from '~/lib/dom/copyText';
import { Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { Key } from '~/shell/ui/Key';
import { Section } from '~/shell/ui/rows/Section';

/** What to do with the link, by its kind. */
type Steps = Record<'plain' | 'secret', TextKey>;

/**
 * The `name` is both shown and used to find the assistant again after copying, so it must be
 * unique in the list.
 */
interface Assistant {
  name: string;
  page: string;
  steps: Steps;
}

/**
 * Shown while no assistant counts as copied for, so these texts have to make sense without a name.
 */
const stepsBeforeCopying: Steps = { plain: 'settings.connectSteps', secret: 'settings.connectStepsSecret' };
const usualSteps: Steps = { plain: 'settings.connectCopied', secret: 'settings.connectCopiedSecret' };

const assistantConnectors: Assistant[] = [
  { name: 'Claude', page: connectorPages.claude, steps: usualSteps },
  { name: 'ChatGPT', page: connectorPages.chatGpt, steps: usualSteps },
  {
    name: 'Gemini',
    page: connectorPages.gemini,
    steps: { plain: 'settings.connectCopiedGemini', secret: 'settings.connectCopiedSecretGemini' },
  },
  {
    name: 'Le Chat',
    page: connectorPages.leChat,
    steps: { plain: 'settings.connectCopiedLeChat', secret: 'settings.connectCopiedSecretLeChat' },
  },
];

/** Hands an assistant the link through which it runs commands on the server. A secret link is copied, never shown. */
export function ConnectAssistant() {
  const t = useTranslate();
  const { connector, pairing, server } = useSettings();
  // The link is the chosen server's, and so must the name be.
  const serverName = useServersInUse().find(({ base }) => base === server)?.name ?? pairing?.server.name;
  // The settings context holds this, so the steps can still be there when this section is mounted
  // anew.
  const [copiedName, setCopiedName] = useSettings().copiedFor;
  const copiedFor = assistantConnectors.find(({ name }) => name === copiedName);
  // Must stay below the hooks, because React needs the same hooks in each render.
  if (!connector.data) return null;

  const { url, secret_url } = connector.data;
  const connect = (assistant: Assistant) => {
    // Copying starts before the page opens and neither is awaited, since browsers may allow both
    // only during the press and a new page can take the focus. If copying fails, the name is
    // cleared, and the text falls back to the general steps.
    void copyAtOnce(secret_url || url).then((copied) => setCopiedName(copied ? assistant.name : undefined));
    void openExternal(assistant.page);
  };
  // With a secret link copied for Gemini this gives `settings.connectCopiedSecretGemini`; with a
  // plain link and nothing copied yet, `settings.connectSteps`.
  const steps = (copiedFor?.steps ?? stepsBeforeCopying)[secret_url ? 'secret' : 'plain'];

  return (
    <Section title={t('settings.connectAssistant')}>
      <Stack>
        <p className="hint">{t('settings.connectHint', { server: serverName || t('settings.connectThisServer') })}</p>
        {assistantConnectors.map((assistant) => (
          <Key key={assistant.name} onClick={() => connect(assistant)}>
            {t('settings.connectOpen', { assistant: assistant.name })}
          </Key>
        ))}
        {secret_url ? (
          <p className="hint">{t('settings.connectSecretShown')}</p>
        ) : (
          <p className="settings-code">{url}</p>
        )}
        <p className={copiedFor ? undefined : 'hint'} role="status">
          {t(steps, { assistant: copiedFor?.name })}
        </p>
      </Stack>
    </Section>
  );
}
