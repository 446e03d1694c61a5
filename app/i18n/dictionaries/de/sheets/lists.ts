/**
 * German texts for the lists of chats and their bulk actions. {project}, {n} and {count} are
 * filled in by name, so they stay untranslated, and the ✕ in the tags note has to stay too.
 */
export const lists = {
  'home.settings': 'Einstellungen',
  'home.noLongerOnAgenda': 'Dieser Eintrag steht nicht mehr auf der Agenda.',
  'threads.menuRows': 'Zeilen',
  'threads.clearFilter': 'Filter zurücksetzen',
  'threads.narrowWords': 'Mit Wörtern eingrenzen',
  'threads.thinkingOfName': 'Denkt sich einen Namen aus…',
  'threads.movingTo': 'Wird nach {project} verschoben…',
  'threads.bulkTagsNote': 'Ein neues Schlagwort bekommen alle; ✕ entfernt eines von allen.',
  'threads.bulkTagShare': '{n} von {count}',
  'threads.bulkTagsRemoved': 'Wird entfernt',
  'threads.slotsPaused': 'Pausiert, bis eine Sitzung frei ist:',
  'ask.key': 'Zu dieser Seite fragen',
};
