/*
 * Shows the agent that new chats get on the current server and lets it be changed, with the
 * folders that differ listed below for reading only. The settings and the installed agents load
 * separately, so the select can appear before it is known what is installed. A choice goes through
 * `useSaved`, which is given the loaded value, a way to save and a way to read the value again.
 */
import { useRole } from '~/core/api/account/useRole';
import { fetchAgentSettings, fetchHarnesses, saveDefaultAgent } from '~/core/api/settings/agents';
import { unlessRefused } from '~/core/net/apiError';
import { agentDisplayName, harnessEntry, newChatAgents } from '~/core/sessions/newChat/agents';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useSaved } from '~/lib/async/useSaved';
import { mergeUnique } from '~/lib/data/lists';
import { dotted } from '~/lib/text';
import { useSettings } from '~/settings/page/state/settingsContext';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';

/**
 * The select merges the current value into these, so an agent outside the list, or none at all,
 * still has an option to stand for it.
 */
const codingAgents = newChatAgents.filter((agent) => agent !== 'quick');

/** The agent that a new chat gets on the current server, and the folders that have another one. */
export function DefaultAgentPanel() {
  const t = useTranslate();
  const { isLimited } = useRole();
  const { current: at } = useSettings();
  const settings = useLoad('agent', (signal) => fetchAgentSettings({ signal, at }));
  // Undefined until loaded, and also if loading fails. There is no error shown for it, as it only
  // refines the labels.
  const harnesses = useLoad('harnesses', (signal) => fetchHarnesses({ signal, at })).data?.agents;
  // The server's answer decides which agent is in effect. The chosen id stands in only where the
  // answer names none.
  const agent = useSaved(
    settings.data?.effective ?? '',
    async (id) => (await saveDefaultAgent(id, { at })).effective || id,
    unlessRefused(async () => (await fetchAgentSettings({ at })).effective),
  );

  const labelOf = (id: string) => {
    if (!id) return t('defaultAgent.none');
    // As long as the list is undefined, this is falsy, so no agent is called missing too early.
    // Afterwards an agent counts as missing if it has no entry or its entry isn't `present`.
    const isMissing = harnesses && !harnessEntry(harnesses, id)?.present;
    return isMissing ? t('defaultAgent.notInstalled', { agent: agentDisplayName(id) }) : agentDisplayName(id);
  };
  const folders = Object.entries(settings.data?.folders ?? {});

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
