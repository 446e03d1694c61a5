import { createStore } from '~/lib/store';
import { type Sort, shownAtFirst } from './viewRules';

/** What the user wants to see, and in which order. It holds for every view while the app is open. */
export const viewChoices = createStore({ show: shownAtFirst, sort: 'file' as Sort });

/** The open search, by the visit of the page that it belongs to: Back from a hit leads to the others. */
export const noteSearch = createStore<{ visit: string; query: string; all: boolean } | undefined>(undefined);
export type NoteSearchState = NonNullable<ReturnType<typeof noteSearch.get>>;
