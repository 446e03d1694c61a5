import { harnessNames } from '~/core/sessions/harnesses';
import { harnessOf, isRoom, networkIdOf, speechLevelOf } from '~/core/sessions/rowKinds';
import type { ChatRowTests } from '~/core/sessions/rowTests';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { translate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { chatsShowLabels, speechFilterLabels, stateFilterLabels } from './chatsLabels';
import type { ChatsFilters } from './chatsView';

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
    label: (states, t) => states.map((state) => t(stateFilterLabels[state])).join(', '),
  },
  speech: {
    test: (levels) => levels.length > 0 && ((row) => levels.some((level) => level === speechLevelOf(row))),
    label: (levels, t) =>
      levels.length > 0 &&
      t('threads.filterSpeech', { levels: levels.map((level) => t(speechFilterLabels[level])).join(', ') }),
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
