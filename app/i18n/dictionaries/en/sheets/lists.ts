/**
 * English texts for the lists of chats and their bulk actions. The ✕ in the tags note is a sign
 * that translations must repeat, and the placeholder names bind them as well.
 */
export const lists = {
  'home.settings': 'Settings',
  'home.noLongerOnAgenda': 'That item is no longer on the agenda.',
  'threads.menuRows': 'Rows',
  'threads.clearFilter': 'Clear the filter',
  'threads.narrowWords': 'Narrow by words',
  'threads.thinkingOfName': 'Thinking of a name…',
  'threads.movingTo': 'Moving to {project}…',
  'threads.bulkTagsNote': 'A tag you add goes on all of them; ✕ takes a tag off all of them.',
  'threads.bulkTagShare': '{n} of {count}',
  'threads.bulkTagsRemoved': 'Taking off',
  'threads.slotsPaused': 'Paused for a session:',
  'ask.key': 'Ask about this page',
};
