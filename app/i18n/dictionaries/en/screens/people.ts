/**
 * English texts for server access, contacts and mail accounts. A key added here fails the
 * dictionary test until every language has it, and a text made plural must become plural
 * everywhere.
 */
export const people = {
  'peopleAccess.hint': 'Who may use this server, and as what',
  'peopleAccess.addLabel': 'Add someone by email',
  'people.title': 'Contacts',
  'people.searchPlaceholder': 'Find by name, number or email',
  'people.searchBox': 'Search contacts',
  'people.phones': 'Phone numbers',
  'people.textStarting': 'Starting the chat…',
  'mailSetup.intro': 'The mail accounts this server keeps your Inbox, Sent and Spam for. Nothing is ever deleted at your provider.',
  'mailSetup.add': 'Add an account',
};
