/**
 * Spanish texts for the lists of chats and their bulk actions. {project}, {n} and {count} keep
 * their English names, while the words around them may be ordered as Spanish needs.
 */
export const lists = {
  'home.settings': 'Ajustes',
  'home.noLongerOnAgenda': 'Ese elemento ya no está en la agenda.',
  'threads.menuRows': 'Filas',
  'threads.clearFilter': 'Quitar el filtro',
  'threads.narrowWords': 'Acotar con palabras',
  'threads.thinkingOfName': 'Pensando un nombre…',
  'threads.movingTo': 'Moviendo a {project}…',
  'threads.bulkTagsNote': 'La etiqueta que añadas va a todos; ✕ quita una etiqueta de todos.',
  'threads.bulkTagShare': '{n} de {count}',
  'threads.bulkTagsRemoved': 'Se quitan',
  'threads.slotsPaused': 'En pausa hasta tener sesión:',
  'ask.key': 'Preguntar sobre esta página',
};
