/**
 * Italian wording for lists and threads, in which `{project}`, `{n}` and `{count}` must keep these
 * exact names, because they are filled by name and an unknown one stays visible in its braces.
 */
export const lists = {
  'home.settings': 'Impostazioni',
  'home.noLongerOnAgenda': 'Questa voce non è più in agenda.',
  'threads.menuRows': 'Righe',
  'threads.clearFilter': 'Azzera il filtro',
  'threads.narrowWords': 'Restringi per parole',
  'threads.thinkingOfName': 'Ricerca di un nome…',
  'threads.movingTo': 'Spostamento in {project}…',
  'threads.bulkTagsNote': 'Un tag che aggiungi va su tutti; ✕ toglie un tag da tutti.',
  'threads.bulkTagShare': '{n} su {count}',
  'threads.bulkTagsRemoved': 'Da togliere',
  'threads.slotsPaused': 'In pausa per liberare una sessione:',
  'ask.key': 'Fai una domanda su questa pagina',
};
