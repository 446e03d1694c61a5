/**
 * Italian wording for server access, contacts and mail accounts; the strings hold no placeholders,
 * so they appear as written, and a key left out here is shown in English.
 */
export const people = {
  'peopleAccess.hint': 'Chi può usare questo server e con quale ruolo',
  'peopleAccess.addLabel': 'Aggiungi qualcuno per email',
  'people.title': 'Contatti',
  'people.searchPlaceholder': 'Cerca per nome, numero o email',
  'people.searchBox': 'Cerca nei contatti',
  'people.phones': 'Numeri di telefono',
  'people.textStarting': 'Avvio della chat…',
  'mailSetup.intro': 'Gli account di cui questo server conserva Posta in arrivo, Inviata e Spam. Dal tuo fornitore non viene mai eliminato nulla.',
  'mailSetup.add': 'Aggiungi un account',
};
