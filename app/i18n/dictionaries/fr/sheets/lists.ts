/**
 * French texts for the lists of chats and their bulk actions. The semicolon in the tags note and
 * the colon after “session” need the space before them, or the dictionary test fails.
 */
export const lists = {
  'home.settings': 'Réglages',
  'home.noLongerOnAgenda': 'Cet élément n’est plus dans l’agenda.',
  'threads.menuRows': 'Lignes',
  'threads.clearFilter': 'Effacer le filtre',
  'threads.narrowWords': 'Affiner par mots',
  'threads.thinkingOfName': 'Recherche d’un nom…',
  'threads.movingTo': 'Déplacement vers {project}…',
  'threads.bulkTagsNote': 'Une étiquette ajoutée va sur tous ; ✕ en retire une de tous.',
  'threads.bulkTagShare': '{n} sur {count}',
  'threads.bulkTagsRemoved': 'À retirer',
  'threads.slotsPaused': 'En pause pour laisser place à une session :',
  'ask.key': 'Poser une question sur cette page',
};
