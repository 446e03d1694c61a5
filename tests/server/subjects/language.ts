/*
 * Answers `/settings/language` with its state unchanged: English, `en-GB`, and two empty lists of
 * choices.
 */
import { get } from '../http/route';
import { defineSubject } from '../subject';

/** The account's language. */
export const language = defineSubject({
  state: () => ({ language: 'en', locale: 'en-GB', locales: [], accents: [] }),
  routes: (state) => [get('/settings/language', () => state)],
});
