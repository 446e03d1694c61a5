import { useState } from 'react';
import { runSetup } from '~/core/api/server/serverSetup';
import {
  addHarnessProfile,
  type HarnessEntry,
  logoutHarness,
  removeHarnessProfile,
  runHarnessAction,
  setHarnessApiKey,
} from '~/core/api/settings/harnesses';
import { changeUnfinished, type Unfinished, useUnfinished } from '~/core/pairing/unfinished';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { type HarnessAction, harnessKey, harnessName, installLabel } from './harnessRules';

/** The questions and forms that open inside a row. Each is open in one place at most. */
type Panel = 'logout' | 'add' | 'remove' | 'apiKey' | 'removeKey';

export type ApiKeySlot = HarnessEntry['api_keys'][number];

export const slotKey = (entry: HarnessEntry, slot: ApiKeySlot) => `${entry.name}:${slot.id}`;

/**
 * Everything that can be done on the agents page, one thing at a time. The agents are those of `server`. `readOn` reads
 * their list until it must know what has changed: a change whose answer got lost may have been made.
 */
export function useHarnessActions(server: string, readOn: () => void) {
  const t = useTranslate();
  const action = useAction();
  // It runs on while the page is away, which it is while the user signs in on another one.
  const { command: terminal } = useUnfinished(server);
  const setTerminal = (command: Unfinished['command']) => changeUnfinished(server, { command });
  const [panels, setPanels] = useState<Partial<Record<Panel, string>>>({});
  const showPanel = (panel: Panel, key?: string) => setPanels((open) => ({ ...open, [panel]: key }));

  const startJob = (name: string, label: string, start: () => Promise<{ pane: string }>) =>
    action.run(name, async () => setTerminal({ pane: (await start()).pane, label }), label);

  /** Runs a change that resolves to its success message. `tried` names it. */
  const change = async (name: string, tried: string, job: () => Promise<string>) => {
    await action.run(name, async () => action.setNote(await job()), tried);
    readOn();
  };

  const run = (entry: HarnessEntry, job: 'install' | 'login') => {
    const verb = job === 'login' ? t('harnesses.signIn') : installLabel(t, entry);
    const label = t('harnesses.windowLabel', { agent: harnessName(entry), action: verb });
    const profile = job === 'login' ? entry.profile : '';
    return startJob(`${job}:${harnessKey(entry)}`, label, () => runHarnessAction(entry.name, job, profile, { server }));
  };

  const fix = (name = '') => {
    const label = name ? t('setup.windowLabel', { name }) : t('setup.windowLabelAll');
    return startJob(`fix:${name}`, label, () => runSetup(name || undefined, { server }));
  };

  const signOut = async (entry: HarnessEntry) => {
    showPanel('logout');
    const agent = harnessName(entry);
    const job = async () => {
      const { exit, lines } = await logoutHarness(entry.name, entry.profile, { server });
      if (exit === 0) action.setNote(t('harnesses.signedOut', { agent }));
      else action.setError(lines.join(' ') || t('harnesses.exit', { code: String(exit) }));
    };
    await action.run(`logout:${harnessKey(entry)}`, job, agent);
    readOn();
  };

  const addLogin = (entry: HarnessEntry, typed: string) =>
    change(`add:${harnessKey(entry)}`, typed.trim(), async () => {
      const name = typed.trim().toLowerCase();
      await addHarnessProfile(entry.name, name, { server });
      showPanel('add');
      return t('harnesses.loginAdded', { agent: harnessName(entry), name });
    });

  const removeLogin = (entry: HarnessEntry) =>
    change(`remove:${harnessKey(entry)}`, harnessName(entry), async () => {
      showPanel('remove');
      await removeHarnessProfile(entry.name, entry.profile, { server });
      return t('harnesses.loginRemoved', { login: harnessName(entry) });
    });

  const saveApiKey = (entry: HarnessEntry, slot: ApiKeySlot, key: string) =>
    change(`apiKey:${slotKey(entry, slot)}`, slot.name, async () => {
      const { note } = await setHarnessApiKey(entry.name, slot.id, key.trim(), { server });
      showPanel(key ? 'apiKey' : 'removeKey');
      return t('common.labelled', { label: slot.name, value: note || t('settings.saved') });
    });

  return {
    action,
    isRunning: (kind: HarnessAction | 'apiKey' | 'fix', key = '') => action.running === `${kind}:${key}`,
    /** No job can start: another is starting, or its terminal is open. */
    locked: action.busy || terminal !== undefined,
    terminal,
    forgetTerminal: () => setTerminal(undefined),
    panels,
    showPanel,
    run,
    fix,
    signOut,
    addLogin,
    removeLogin,
    saveApiKey,
  };
}

export type HarnessActions = ReturnType<typeof useHarnessActions>;
