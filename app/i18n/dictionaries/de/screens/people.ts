/**
 * German texts for server access, contacts and mail accounts. All are plain strings without
 * placeholders, and the test wants the same in every language; a trailing “…” must stay one
 * character, not three dots.
 */
export const people = {
  'peopleAccess.hint': 'Wer diesen Server benutzen darf, und als was',
  'peopleAccess.addLabel': 'Jemanden per E-Mail-Adresse hinzufügen',
  'people.title': 'Kontakte',
  'people.searchPlaceholder': 'Nach Name, Nummer oder E-Mail suchen',
  'people.searchBox': 'Kontakte durchsuchen',
  'people.phones': 'Telefonnummern',
  'people.textStarting': 'Chat wird gestartet…',
  'mailSetup.intro': 'Die Mailkonten, für die dieser Server Posteingang, Gesendet und Spam aufbewahrt. Bei deinem Anbieter wird nie etwas gelöscht.',
  'mailSetup.add': 'Konto hinzufügen',
};
