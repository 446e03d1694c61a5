/*
 * Brings together four loads from the chosen server: its agents, the state of its machine, the
 * plan's usage and the available updates. The agents carry the page, and the other three fill in
 * sections or details when they arrive. What the user starts goes through `useHarnessActions`,
 * shared by the rows and the machine section, so one lock holds for both. Work that needs a
 * terminal opens in a window, and closing it reads the state again, because the outcome is only
 * known from the server.
 */
import { RotateCw } from 'lucide-react';
import { useState } from 'react';
import { fetchSetup, type SetupRow } from '~/core/api/server/serverSetup';
import { fetchUsage } from '~/core/api/settings/agents';
import { fetchHarnesses, fetchHarnessUpdates, type HarnessEntry, useWithLogins } from '~/core/api/settings/harnesses';
import { useAdvancedMode } from '~/core/device/switches';
import { useChosenServer } from '~/core/net/routing/pinnedServers';
import { SetupWindow } from '~/devices/terminal/SetupWindow';
import { useReadingOn } from '~/devices/useReadingOn';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { collapseSpaces, dotted } from '~/lib/text';
import { UsageHideChoices } from '~/sessions/usage/UsageHideChoices';
import { UsageWindows } from '~/sessions/usage/UsageWindows';
import { SettingsSubPage } from '~/settings/page/SettingsSubPage';
import { IconKey } from '~/settings/page/subPageParts';
import { usePageContext } from '~/shell/ask/pageInView';
import { BusyKey } from '~/shell/ui/BusyKey';
import { Unanswered } from '~/shell/ui/feedback/Unanswered';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { HarnessRow, HealthMark } from './HarnessRow';
import { harnessKey, harnessName, harnessStatusLine, isListed, needsFix, shownSetupRows } from './harnessRules';
import { type HarnessActions, useHarnessActions } from './useHarnessActions';
import './agents.css';

/**
 * Rows that need no fix and aren't `ok` get no mark, so an absent extra doesn't look like a fault.
 */
function healthOf(row: SetupRow) {
  if (needsFix(row)) return 'missing';
  return row.state === 'ok' ? 'ok' : undefined;
}

/** What the server's machine needs, with a fix for whatever is missing. */
function MachineSection({ rows, actions }: { rows: SetupRow[]; actions: HarnessActions }) {
  const t = useTranslate();
  // With two or more broken rows a key to fix all appears in the heading. With just one, the key
  // in its row does the same job.
  const broken = rows.filter(needsFix).length;

  // Without a `name` the key stands for all rows, and `isRunning` is asked in the same way, so
  // only the pressed key shows as busy.
  const renderFixKey = (label: string, name?: string) => (
    <BusyKey busy={actions.isRunning('fix', name)} waits={actions.locked} onClick={() => actions.fix(name)}>
      {label}
    </BusyKey>
  );
  // The server's `detail` is shown for `absent` alone. `missing` and `unknown` get a translated
  // word instead, and `ok` gets just what the row is for.
  const detailOf = ({ what, state, detail }: SetupRow) =>
    dotted(what, state === 'absent' && detail, (state === 'missing' || state === 'unknown') && t(`setup.${state}`));

  return (
    <Section title={t('setup.title')} end={broken > 1 && renderFixKey(t('setup.fixAll'))} testId="setup-machine">
      <p className="hint">{t(broken > 0 ? 'setup.hint' : 'setup.allOk')}</p>
      <List>
        {rows.map((row) => (
          <ListRow
            key={row.name}
            data-setup={row.name}
            icon={<HealthMark health={healthOf(row)} />}
            label={
              <>
                {row.name} {row.kind === 'extra' && <span className="badge">{t('setup.optional')}</span>}
              </>
            }
            hint={detailOf(row)}
            end={needsFix(row) && renderFixKey(t('setup.fix'), row.name)}
          />
        ))}
      </List>
    </Section>
  );
}

/** Installs, updates and signs in the server's coding agents, and shows the plan's usage and the machine's state. */
export function HarnessesPage() {
  const t = useTranslate();
  const advanced = useAdvancedMode();
  const server = useChosenServer();
  const agents = useLoad('agents', (signal) => fetchHarnesses({ signal, server }));
  const machine = useLoad('machine', (signal) => fetchSetup({ signal, server }));
  const usage = useLoad('usage', (signal) => fetchUsage({ signal, server }));
  // The first look takes what the server knows; later ones make it search for new versions.
  const [rechecks, setRechecks] = useState(0);
  // The count is the load's key, so raising it starts a new request. At 0 the first argument is
  // false; after one press the count is 1 and the argument true. Keeping the previous result stops
  // the update labels from vanishing during the search.
  const updates = useLoad([rechecks], (signal) => fetchHarnessUpdates(rechecks > 0, { signal, server }), {
    keepPrevious: true,
  });
  // Given to the actions as well, so that they can have the agents read again after work whose
  // effect shows later.
  const readOn = useReadingOn(agents);
  const actions = useHarnessActions(server, readOn);

  // Reads again what an installation or a sign-in can change. Usage isn't part of it and is added
  // by `checkAgain` alone.
  const recheck = () => {
    agents.reload();
    machine.reload();
    setRechecks((count) => count + 1);
  };
  const checkAgain = () => {
    recheck();
    usage.reload();
  };
  // The terminal is forgotten first, which takes the window away, and then the reading starts.
  // `readOn` follows the single reload, as the agents may not show the result at once.
  const terminalClosed = () => {
    actions.forgetTerminal();
    recheck();
    readOn();
  };

  // Lays the known changes of logins over the loaded agents. Before the first answer it is an
  // empty list, so the code below needs no check.
  const entries = useWithLogins(server, agents.data)?.agents ?? [];
  const listed = entries.filter((entry) => isListed(entry, advanced));
  // Matches by `name`, not by `harnessKey`, so several logins of one agent share its update.
  const updateOf = (entry: HarnessEntry) => updates.data?.updates.find(({ name }) => name === entry.name);
  // After a failed load even windows read earlier are dropped, so old numbers don't pass for
  // current ones. `Unanswered` is handed the load instead.
  const windows = usage.error ? [] : (usage.data?.windows ?? []);
  const setupRows = shownSetupRows(machine.data?.rows ?? [], advanced);

  // Built from all entries, also those that the list leaves out without advanced mode, so the
  // page's summary can mention agents that aren't on view.
  const statuses = entries.map((entry) => `${harnessName(entry)}: ${harnessStatusLine(t, entry, updateOf(entry))}`);
  usePageContext({ label: t('settings.codingAgents'), summary: collapseSpaces(statuses.join(', ')) });

  return (
    <SettingsSubPage
      title={t('settings.codingAgents')}
      className="agents-page"
      actions={<IconKey label={t('harnesses.checkAgain')} icon={RotateCw} onClick={checkAgain} />}
      server={server}
      load={agents}
      action={actions.action}
    >
      {agents.data && (
        <Section hint={t('harnesses.foot')}>
          {listed.length > 0 && (
            <List>
              {listed.map((entry) => (
                <HarnessRow key={harnessKey(entry)} entry={entry} update={updateOf(entry)} actions={actions} />
              ))}
            </List>
          )}
        </Section>
      )}
      {windows.length > 0 && (
        <Section>
          <UsageWindows windows={windows} />
          <UsageHideChoices server={server} windows={windows} />
        </Section>
      )}
      {agents.data && <Unanswered loads={[usage, machine]} />}
      {setupRows.length > 0 && <MachineSection rows={setupRows} actions={actions} />}
      {actions.terminal && <SetupWindow {...actions.terminal} server={server} onClose={terminalClosed} />}
    </SettingsSubPage>
  );
}
