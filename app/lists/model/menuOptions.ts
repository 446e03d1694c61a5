import { harnessIds } from '~/core/model/harnesses';
import type { SessionRow } from '~/core/model/sessionRow';
import { harnessOf, isRoom, networkIdOf, rowNetworkName } from '~/core/sessions/rows/rowKinds';
import { formatLocale } from '~/i18n/runtime';
import { groupBy } from '~/lib/data/lists';

function byUse(labels: string[]): { label: string; n: number }[] {
  const { compare } = new Intl.Collator(formatLocale());
  const counted = [...groupBy(labels, (label) => label)].map(([label, uses]) => ({ label, n: uses.length }));
  return counted.sort((one, other) => other.n - one.n || compare(one.label, other.label));
}

/** Keeps a chosen value on offer although no row has it, so that the user sees it and can leave it. */
export const withChosen = (offered: string[], chosen: string | null) =>
  chosen === null || offered.includes(chosen) ? offered : [...offered, chosen];

/** Every tag of the rows, the most used first. */
export const tagsByUse = (rows: SessionRow[]) => byUse(rows.flatMap(({ tags = [] }) => tags)).map(({ label }) => label);

/** The harnesses that the rows use, in menu order. */
export function harnessesIn(rows: SessionRow[]): string[] {
  const used = new Set(rows.map(harnessOf));
  return harnessIds.filter((harness) => used.has(harness));
}

export const agentHarnessesIn = (rows: SessionRow[]) => harnessesIn(rows).filter((harness) => harness !== 'matrix');

/** The models that each agent has used, the most used first. */
export function modelsByHarness(rows: SessionRow[]): Map<string, { label: string; n: number }[]> {
  const withModel = rows.filter((row) => row.model_label && !isRoom(row));
  const agents = [...groupBy(withModel, harnessOf)];
  return new Map(agents.map(([harness, own]) => [harness, byUse(own.map(({ model_label = '' }) => model_label))]));
}

/** The names of the rooms' networks by id, with the chosen one even if no room has it. */
export function networksOf(rows: SessionRow[], chosen: string | null): Map<string, string> {
  const networks = new Map<string, string>();
  for (const row of rows) {
    if (isRoom(row) && !networks.has(networkIdOf(row))) networks.set(networkIdOf(row), rowNetworkName(row));
  }
  if (chosen !== null && !networks.has(chosen)) networks.set(chosen, chosen || 'Matrix');
  return networks;
}
