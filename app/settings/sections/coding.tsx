/*
 * Describes the settings sections for coding: connecting an outside assistant to the server,
 * choosing the default agent, and links to related pages. ConnectAssistant copies the server's
 * connector link, opens the assistant's page and then shows the steps that fit both the assistant
 * and the kind of link. DefaultAgentPanel loads the agent settings and the installed harnesses
 * separately and combines them in its labels. The first works with the chosen server, the second
 * with the current one.
 */
import { useRole } from '~/core/api/account/useRole';
import { fetchAgentSettings, saveDefaultAgent } from '~/core/api/settings/agents';
import { fetchHarnesses } from '~/core/api/settings/harnesses';
import { unlessRefused } from '~/core/model/apiError';
import { connectorPages } from '~/core/model/buildSettings';
import { openExternal } from '~/core/native/links';
import { pairingLabel } from '~/core/servers/pairings';
import { agentDisplayName, harnessEntry, newChatAgents } from '~/core/sessions/newChat';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { mergeUnique } from '~/lib/data/lists';
import { copyAtOnce } from '~/lib/dom/copyText';
import { dotted } from '~/lib/text';
import { Stack } from '~/settings/page/Stack';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { usePairingWith } from '~/shell/profile/pairingWith';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

/** What to do with the link, by its kind. */
type Steps = Record<'plain' | 'secret', (typeof assistantTexts)[number]>;

/**
 * The name is also the identity: it is the React key and the value remembered after copying, so
 * two assistants must not share one.
 */
interface Assistant {
  name: string;
  page: string;
  steps: Steps;
}

const assistantTexts = [
  'settings.connectAssistant',
  'settings.connectSteps',
  'settings.connectStepsSecret',
  'settings.connectCopied',
  'settings.connectCopiedSecret',
  'settings.connectCopiedGemini',
  'settings.connectCopiedSecretGemini',
  'settings.connectCopiedLeChat',
  'settings.connectCopiedSecretLeChat',
  'settings.connectHint',
  'settings.connectThisServer',
  'settings.connectOpen',
  'settings.connectSecretShown',
] as const;

/**
 * Used while no link has been copied, whichever assistant the user may go on to pick.
 */
const stepsBeforeCopying: Steps = { plain: 'settings.connectSteps', secret: 'settings.connectStepsSecret' };
const usualSteps: Steps = { plain: 'settings.connectCopied', secret: 'settings.connectCopiedSecret' };

/**
 * Gemini and Le Chat have steps of their own for after the copying; the other two share the usual
 * ones.
 */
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
function ConnectAssistant() {
  const t = useTexts(assistantTexts);
  const { connector, chosen, connectedAssistant } = useSettings();
  // The link is the chosen server's, and so must the name be.
  const pairing = usePairingWith(chosen);
  // The name of the assistant last copied for is kept in the page's settings data and not in local
  // state, so it does not depend on this section staying mounted.
  const [copiedName, setCopiedName] = connectedAssistant;
  const copiedFor = assistantConnectors.find(({ name }) => name === copiedName);
  if (!connector.data) return null;

  const { url, secret_url } = connector.data;
  const connect = (assistant: Assistant) => {
    // Copying starts first and is not awaited before the page opens, so both begin within the same
    // press; browsers can refuse either once the user's gesture has passed. A failed copy clears
    // the name, which brings back the steps from before copying. An empty secret link falls back
    // to the plain one.
    void copyAtOnce(secret_url || url).then((copied) => setCopiedName(copied ? assistant.name : undefined));
    void openExternal(assistant.page);
  };
  // Picks first by assistant, then by kind of link. After copying a secret link for Gemini this is
  // 'settings.connectCopiedSecretGemini'; with a plain link and nothing copied it is
  // 'settings.connectSteps'.
  const steps = (copiedFor?.steps ?? stepsBeforeCopying)[secret_url ? 'secret' : 'plain'];

  return (
    <Section title={t('settings.connectAssistant')}>
      <Stack>
        <p className="hint">
          {t('settings.connectHint', { server: pairing ? pairingLabel(pairing) : t('settings.connectThisServer') })}
        </p>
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

/**
 * The quick agent is not offered as a default, although new chats know it.
 */
const codingAgents = newChatAgents.filter((agent) => agent !== 'quick');

const defaultAgentTexts = [
  'settings.defaultAgent',
  'defaultAgent.none',
  'defaultAgent.notInstalled',
  'settings.defaultAgentHint',
  'defaultAgent.effective',
  'defaultAgent.whyNone',
  'defaultAgent.whyFolder',
] as const;

/** The agent that a new chat gets on the current server, and the folders that have another one. */
function DefaultAgentPanel() {
  const t = useTexts(defaultAgentTexts);
  const { isLimited } = useRole();
  const { current: server } = useSettings();
  const settings = useLoad('agent', (signal) => fetchAgentSettings({ signal, server }));
  // Loaded apart from the settings, so the selection does not wait for it. Only the agents are
  // used, and they stay undefined until the answer is there.
  const harnesses = useLoad('harnesses', (signal) => fetchHarnesses({ signal, server })).data?.agents;
  // The value is the effective agent that the server answers with after saving, which need not be
  // the id that was sent. An empty string stands for no agent, and also for settings that have not
  // loaded yet.
  const agent = useSaved(
    settings.data?.effective ?? '',
    async (id) => (await saveDefaultAgent(id, { server })).effective,
    unlessRefused(async () => (await fetchAgentSettings({ server })).effective),
  );

  const labelOf = (id: string) => {
    if (!id) return t('defaultAgent.none');
    // While the harnesses are unknown no agent is called missing. Once they are known, an agent
    // without an entry counts as not installed, just like one whose entry says it is not present.
    const isMissing = harnesses && !harnessEntry(harnesses, id)?.present;
    return isMissing ? t('defaultAgent.notInstalled', { agent: agentDisplayName(id) }) : agentDisplayName(id);
  };
  const folders = Object.entries(settings.data?.folders ?? {});

  // The present value is merged into the options so that the selection can show it even if it is
  // not among the coding agents. With no effective agent this adds the empty id, labelled as none;
  // once an agent is set, that option is gone. A limited role sees the value but cannot change it,
  // and the folders are listed for reading only.
  return (
    <Section title={t('settings.defaultAgent')} hint={t('settings.defaultAgentHint')}>
      <LoadState of={settings} />
      {settings.data && (
        <SelectRow
          label={t('settings.defaultAgent')}
          hint={
            agent.value
              ? t('defaultAgent.effective', { agent: agentDisplayName(agent.value) })
              : t('defaultAgent.whyNone')
          }
          value={agent.value}
          options={mergeUnique(codingAgents, [agent.value]).map((id) => ({ value: id, label: labelOf(id) }))}
          disabled={isLimited}
          error={agent.error}
          onChange={agent.set}
        />
      )}
      {folders.length > 0 && (
        <List>
          {folders.map(([folder, id]) => (
            <ListRow key={folder} label={folder} hint={dotted(labelOf(id), t('defaultAgent.whyFolder'))} />
          ))}
        </List>
      )}
    </Section>
  );
}

/**
 * The section for assistants follows the choice of server, as its component reads the chosen one;
 * the default agent, which uses the current server, does not.
 */
export const codingSections: SettingsSection[] = [
  {
    id: 'connect-assistant',
    followsChoice: true,
    words: assistantTexts,
    needs: ({ connector }) => [connector],
    // Either link is enough to show the section, in the same order of preference as when copying.
    shows: ({ connector: { data } }) => data?.secret_url || data?.url,
    Content: ConnectAssistant,
  },
  {
    id: 'default-agent',
    words: defaultAgentTexts,
    shows: ({ offers }) => offers.defaultAgent,
    Content: DefaultAgentPanel,
  },
  {
    id: 'coding-agents',
    followsChoice: true,
    words: ['settings.codingAgents'],
    to: '/settings/agents',
  },
  { id: 'presets', followsChoice: true, words: ['settings.presets'], to: '/settings/presets' },
  {
    id: 'prompts',
    words: ['settings.prompts', 'settings.promptsHint', 'prompts.personas'],
    shows: ({ offers }) => offers.prompts,
    to: '/settings/prompts-view',
  },
  {
    id: 'models',
    words: ['settings.models', 'settings.modelsHint', 'models.suggestions'],
    shows: ({ offers }) => offers.models,
    to: '/settings/models-view',
  },
  {
    id: 'projects',
    followsChoice: true,
    words: ['settings.projectFolders'],
    to: '/settings/projects',
  },
];
