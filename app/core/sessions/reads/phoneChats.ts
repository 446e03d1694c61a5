import type { FetchedList } from './listAnswers';

export type AddPhoneChats = (list: Promise<FetchedList>) => Promise<FetchedList>;

let add: AddPhoneChats = (list) => list;

/** Set at start. It is kept apart from the list requests so that they are not part of the first load. */
export const setPhoneChats = (next: AddPhoneChats) => {
  add = next;
};

/** Adds the phone's own chats to a list of conversations. */
export const withPhoneChats: AddPhoneChats = (list) => add(list);
