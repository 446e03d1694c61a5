import type { SetupRow } from '~/core/api/server/serverSetup';
import type { HarnessEntry, HarnessUpdate } from '~/core/api/settings/harnesses';
import { agentLabel } from '~/core/model/harnesses';
import type { Translate } from '~/i18n/runtime';
import { dotted } from '~/lib/text';

const knownAgents = ['claude', 'codex', 'pi', 'hermes', 'opencode', 'gemini', 'antigravity', 'grok'] as const;
const knownAgent = (name: string) => knownAgents.find((agent) => agent === name);

/** Identifies one login of one agent. */
export const harnessKey = ({ name, profile }: HarnessEntry) => (profile ? `${name}:${profile}` : name);

function agentName(name: string): string {
  if (name === 'gemini') return `${agentLabel(name)} (legacy)`;
  return knownAgent(name) ? agentLabel(name) : name;
}

export const harnessName = ({ name, profile }: HarnessEntry) => dotted(agentName(name), profile);

/** What kind of agent this is; only its main login says so. */
export function aboutText(t: Translate, { name, profile }: HarnessEntry): string {
  const agent = knownAgent(name);
  return agent && !profile ? t(`harnesses.about.${agent}`) : '';
}

function signInText(t: Translate, { auth, account }: HarnessEntry): string {
  if (auth === 'in') return account ? t('harnesses.signedInAs', { account }) : t('harnesses.signedIn');
  return auth === 'out' ? t('harnesses.signedOutState') : '';
}

function updateText(t: Translate, update: HarnessUpdate | undefined): string {
  if (update?.behind === undefined) return '';
  if (!update.behind) return t('harnesses.upToDate');
  return update.latest ? t('harnesses.versionOut', { version: update.latest }) : t('harnesses.updateOut');
}

/** The version, the sign-in and whether an update is out. */
export function harnessStatusLine(t: Translate, entry: HarnessEntry, update: HarnessUpdate | undefined): string {
  if (!entry.present) return t('harnesses.notInstalled');
  const version = entry.version || t('harnesses.installed');
  return dotted(version, signInText(t, entry), !entry.profile && updateText(t, update));
}

export type Health = 'ok' | 'missing' | 'unknown';

export function harnessHealth({ present, auth }: HarnessEntry): Health {
  if (!present || auth === 'out') return 'missing';
  return auth === 'in' ? 'ok' : 'unknown';
}

/** Outside advanced mode, an agent that is absent and can't be installed is left out. */
export const isListed = ({ present, actions, profile }: HarnessEntry, advanced: boolean) =>
  advanced || present || actions.length > 0 || profile !== '';

export type HarnessAction = 'install' | 'login' | 'logout' | 'add' | 'remove';

/** The keys of a row, in order. */
export function offeredActions(entry: HarnessEntry, update: HarnessUpdate | undefined, advanced: boolean) {
  const { actions, present, auth, profile } = entry;
  const offered: HarnessAction[] = [];
  if (actions.includes('install') && !(present && update?.behind === false)) offered.push('install');
  if (actions.includes('login') && (advanced || auth !== 'in')) offered.push('login');
  if (actions.includes('logout')) offered.push('logout');
  if (advanced && present && entry.profiles && !profile) offered.push('add');
  if (profile) offered.push('remove');
  return offered;
}

/** "Install" or "Update", with the new version if `update` names one. */
export function installLabel(t: Translate, entry: HarnessEntry, update?: HarnessUpdate): string {
  if (entry.installed_action !== 'update') return t('harnesses.install');
  return update?.behind && update.latest ? t('harnesses.updateTo', { version: update.latest }) : t('harnesses.update');
}

export const needsFix = ({ state }: SetupRow) => state === 'missing' || state === 'unknown';

const everydayTools = ['opencode', 'pi', 'codex', 'gemini', 'grok'];

/** The machine checks to show. Outside advanced mode only the everyday ones, and only while one needs a fix. */
export function shownSetupRows(rows: SetupRow[], advanced: boolean): SetupRow[] {
  if (advanced) return rows;
  const shown = rows.filter(
    ({ name, state }) => name === 'speech' || (everydayTools.includes(name) && state !== 'absent'),
  );
  return shown.some(needsFix) ? shown : [];
}
