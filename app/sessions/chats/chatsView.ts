import * as v from 'valibot';
import { harnessNames } from '~/core/model/harnesses';
import { filledText, flag, orNull, unlessFalse, validItems } from '~/lib/data/fields';
import { tabText, windowStore } from '~/lib/store';

export const chatsKinds = ['all', 'people', 'agents'] as const;
export type ChatsKind = (typeof chatsKinds)[number];

/** What the list of chats can show, as its menu lists it. */
export const chatsShowOptions = [
  'active',
  'unread',
  'live',
  'closed',
  'quiet',
  'remind',
  'issues',
  'changes',
  'archived',
  'viewed',
  'drafts',
  'sent',
  'waiting',
  'queued',
  'all',
] as const;
export type ChatsShow = (typeof chatsShowOptions)[number];

export const chatsSortOptions = ['needs', 'recent', 'name', 'project', 'service'] as const;
export type ChatsSort = (typeof chatsSortOptions)[number];

export const filterStates = ['approval', 'working', 'waiting'] as const;
export const speechLevels = ['interrupt', 'auto', 'pocket', 'normal', 'quiet'] as const;

const word = orNull(filledText);
const threadHarnesses = Object.keys(harnessNames).filter((harness) => harness !== 'matrix');

/** Keeps the known values of a stored list, deduplicated and in their canonical order. */
const someOf = <const Options extends readonly string[]>(options: Options) =>
  v.pipe(
    v.fallback(v.array(v.unknown()), []),
    v.transform((chosen): Options[number][] => options.filter((option) => chosen.includes(option))),
  );

/** What narrows the list. `chatsFilters.ts` tells what each keeps and how it is called. */
const filterFields = {
  show: v.fallback(v.picklist(chatsShowOptions), 'active'),
  tag: word,
  harness: orNull(v.picklist(threadHarnesses)),
  /** Only set together with a harness. */
  model: word,
  states: someOf(filterStates),
  speech: someOf(speechLevels),
  /** Include threads that have been inactive for a month. */
  older: flag,
  /** The network of the rooms; the empty text for rooms without one. */
  net: orNull(v.string()),
};
export const chatsFiltersSchema = v.object(filterFields);

export type ChatsFilters = v.InferOutput<typeof chatsFiltersSchema>;

/** What "Clear all" sets. */
export const clearedFilters: ChatsFilters = v.parse(chatsFiltersSchema, {});

/** The stored fields; the other lists share some of them. */
export const chatsViewFields = {
  ...filterFields,
  kind: v.fallback(v.picklist(chatsKinds), 'all'),
  sort: v.fallback(v.picklist(chatsSortOptions), 'needs'),
  spaces: orNull(validItems(filledText)),
  /** The one space of a view that an older version stored. */
  space: word,
  server: word,
  /** Merge each person's rooms into one row. */
  people: unlessFalse,
};

export const chatsViewSchema = v.pipe(
  v.object(chatsViewFields),
  v.transform(({ space, spaces, model, ...view }) => ({
    ...view,
    spaces: spaces ?? (space ? [space] : []),
    model: view.harness && model,
  })),
);

/** What the list of chats shows, and in which order. */
export type ChatsView = v.InferOutput<typeof chatsViewSchema>;

export const defaultChatsView: ChatsView = v.parse(chatsViewSchema, {});

/** The view that the user has set; the list of chats and the menu share it. */
export const chatsView = windowStore('mivora.chat.chatsView', chatsViewSchema, defaultChatsView);

export const setChatsKind = (kind: ChatsKind) => chatsView.set((view) => ({ ...view, kind }));
export const setChatsSpaces = (spaces: string[]) => chatsView.set((view) => ({ ...view, spaces }));
export const showSpaceInChats = (space: string) => setChatsSpaces([space]);

/** The words in the search box of the list of chats, which live as long as the tab. */
export const chatsQuery = tabText('mivora.chat.chatsQuery');
