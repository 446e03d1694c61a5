/**
 * Swedish wording for server access, contacts and mail accounts, under the same keys as the other
 * languages, since a text is looked up by its key in whichever language is shown.
 */
export const people = {
  'peopleAccess.hint': 'Vilka som får använda servern, och som vad',
  'peopleAccess.addLabel': 'Lägg till någon med e-postadress',
  'people.title': 'Kontakter',
  'people.searchPlaceholder': 'Sök på namn, nummer eller e-post',
  'people.searchBox': 'Sök bland kontakter',
  'people.phones': 'Telefonnummer',
  'people.textStarting': 'Startar chatten…',
  'mailSetup.intro': 'Mejlkontona som servern sparar Inkorg, Skickat och Skräppost för. Inget raderas någonsin hos din leverantör.',
  'mailSetup.add': 'Lägg till ett konto',
};
