import { agentLabel, harnessNames } from '~/core/model/harnesses';
import type { SessionRow } from '~/core/model/sessionRow';
import { harnessOf, isRoom, networkIdOf, speechLevelOf } from '~/core/sessions/rows/rowKinds';
import type { ChatRowTests } from '~/core/sessions/rows/rowTests';
import { formatItems, type TextKey, translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import type { FilterPill } from '~/shell/controls/ListToolsBar';
import {
  type ChatsFilters,
  type ChatsKind,
  type ChatsShow,
  type ChatsSort,
  clearedFilters,
  filterStates,
  type speechLevels,
} from './chatsView';

export const chatsKindLabels: Record<ChatsKind, TextKey> = {
  all: 'chats.kindAll',
  people: 'chats.kindPeople',
  agents: 'chats.kindAgents',
};

export const chatsShowLabels: Record<ChatsShow, TextKey> = {
  active: 'threads.showActive',
  unread: 'messages.showUnread',
  live: 'threads.showLive',
  closed: 'threads.showClosed',
  quiet: 'threads.showQuiet',
  remind: 'threads.showRemind',
  issues: 'threads.showIssues',
  changes: 'threads.showChanges',
  archived: 'threads.showArchived',
  viewed: 'threads.showViewed',
  drafts: 'threads.showDrafts',
  sent: 'threads.showSent',
  waiting: 'threads.showAwaiting',
  queued: 'threads.showQueued',
  all: 'threads.showAll',
};

export const chatsSortLabels: Record<ChatsSort, TextKey> = {
  needs: 'chats.sortNeeds',
  recent: 'threads.sortRecent',
  name: 'messages.sortName',
  project: 'threads.sortProject',
  service: 'chats.sortService',
};

export const stateFilterLabels: Record<(typeof filterStates)[number], TextKey> = {
  approval: 'threads.stateFilterApproval',
  working: 'threads.stateFilterWorking',
  waiting: 'threads.stateFilterWaiting',
};

/** A state becomes a class name, so one that this app does not know counts as none. */
export const knownState = (state?: string) => filterStates.find((known) => known === state);

/** The states as they are written inside a sentence. */
export const stateLabels: Record<(typeof filterStates)[number], TextKey> = {
  approval: 'threads.stateApproval',
  working: 'threads.stateWorking',
  waiting: 'threads.stateWaiting',
};

export const speechFilterLabels: Record<(typeof speechLevels)[number], TextKey> = {
  interrupt: 'threads.speechFilterInterrupt',
  auto: 'threads.speechFilterAuto',
  pocket: 'threads.speechFilterPocket',
  normal: 'threads.speechFilterNormal',
  quiet: 'threads.speechFilterQuiet',
};

export type RowTest = (row: SessionRow) => boolean;

interface Filter<Value> {
  /** The test that a row has to pass; `false` while the filter is off. */
  test: (value: Value, tests: ChatRowTests) => RowTest | false;
  /** Its part of a view's one-line label. */
  label: (value: Value, t: typeof translate) => string | null | false;
}

/** One entry for each stored filter, in the order of a view's label. */
const filters: { [Name in keyof ChatsFilters]: Filter<ChatsFilters[Name]> } = {
  // `showBuckets` applies it, because it also decides which rows are folded.
  show: { test: () => false, label: (show, t) => t(chatsShowLabels[show]) },
  harness: {
    test: (harness) => harness !== null && ((row) => harnessOf(row) === harness),
    label: (harness) => harness && (own(harnessNames, harness) ?? null),
  },
  model: {
    test: (model) => model !== null && ((row) => row.model_label === model),
    label: (model) => model,
  },
  tag: {
    test: (tag) => tag !== null && ((row) => row.tags?.includes(tag) ?? false),
    label: (tag) => tag && `#${tag}`,
  },
  // The servers apply it.
  older: { test: () => false, label: (older, t) => older && t('threads.filterAllTime') },
  states: {
    test: (states, { live, stateOf }) =>
      states.length > 0 && ((row) => live(row) && states.some((state) => state === stateOf(row))),
    label: (states, t) => formatItems(states.map((state) => t(stateFilterLabels[state]))),
  },
  speech: {
    test: (levels) => levels.length > 0 && ((row) => levels.some((level) => level === speechLevelOf(row))),
    label: (levels, t) =>
      levels.length > 0 &&
      t('threads.filterSpeech', { levels: formatItems(levels.map((level) => t(speechFilterLabels[level]))) }),
  },
  net: {
    test: (net) => net !== null && ((row) => isRoom(row) && networkIdOf(row) === net),
    // Only the rows know the network's name; the lists add it.
    label: () => false,
  },
};

const names = Object.keys(filters) as (keyof ChatsFilters)[];

const testFor = <Name extends keyof ChatsFilters>(name: Name, view: ChatsFilters, tests: ChatRowTests) =>
  filters[name].test(view[name], tests);
const labelFor = <Name extends keyof ChatsFilters>(name: Name, view: ChatsFilters, t: typeof translate) =>
  filters[name].label(view[name], t);

/** The tests of all filters in force. */
export const filterTests = (view: ChatsFilters, tests: ChatRowTests): RowTest[] =>
  names.map((name) => testFor(name, view, tests)).filter((test) => test !== false);

/** A one-line label for a view; spaces, server and network have their own indicators. */
export const chatsViewLabel = (view: ChatsFilters, t = translate): string =>
  names
    .map((name) => labelFor(name, view, t))
    .filter(Boolean)
    .join(' · ');

const capitalised = (text: string) => text.charAt(0).toLocaleUpperCase() + text.slice(1);

interface Pill {
  key: string;
  label: string;
  /** What pressing it sets. */
  cleared: Partial<ChatsFilters>;
}

interface PillNames {
  t: typeof translate;
  /** Only the rows know the network's name. */
  netName: (network: string) => string;
}

/** What shows that a filter is on, in the order of the pills. A plain text stands for one pill that clears the filter. */
const pills: Record<keyof ChatsFilters, (view: ChatsFilters, names: PillNames) => string | null | false | Pill[]> = {
  show: ({ show }, { t }) => show !== clearedFilters.show && t(chatsShowLabels[show]),
  harness: ({ harness, model }) =>
    harness !== null && [
      {
        key: 'harness',
        label: [agentLabel(harness), model].filter(Boolean).join(' · '),
        cleared: { harness: null, model: null },
      },
    ],
  // It stands on its agent's pill.
  model: () => null,
  tag: ({ tag }) => tag && `#${tag}`,
  net: ({ net }, { netName }) => net !== null && netName(net),
  states: ({ states }, { t }) =>
    states.map((state) => ({
      key: `state:${state}`,
      label: t(stateFilterLabels[state]),
      cleared: { states: states.filter((other) => other !== state) },
    })),
  speech: ({ speech }, { t }) =>
    speech.map((level) => ({
      key: `speech:${level}`,
      label: capitalised(t('threads.filterSpeech', { levels: t(speechFilterLabels[level]) })),
      cleared: { speech: speech.filter((other) => other !== level) },
    })),
  older: ({ older }, { t }) => older && capitalised(t('threads.filterAllTime')),
};

/** A list's active filters, each with a function that clears it. */
export function filterPills(
  view: ChatsFilters,
  change: (fields: Partial<ChatsFilters>) => void,
  t = translate,
  netName = (network: string) => network,
): FilterPill[] {
  const shown = (Object.keys(pills) as (keyof ChatsFilters)[]).flatMap((name): Pill[] => {
    const found = pills[name](view, { t, netName });
    if (typeof found !== 'string') return found || [];
    return [{ key: name, label: found, cleared: { [name]: clearedFilters[name] } }];
  });
  return shown.map(({ key, label, cleared }) => ({ key, label, clear: () => change(cleared) }));
}
