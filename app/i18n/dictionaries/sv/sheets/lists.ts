/**
 * Swedish wording for lists and threads; the share text takes two values, so 2 and 5 read "2 av
 * 5", and a value that is not passed leaves its placeholder showing.
 */
export const lists = {
  'home.settings': 'Inställningar',
  'home.noLongerOnAgenda': 'Punkten finns inte längre på agendan.',
  'threads.menuRows': 'Rader',
  'threads.clearFilter': 'Rensa filtret',
  'threads.narrowWords': 'Begränsa med ord',
  'threads.thinkingOfName': 'Hittar på ett namn…',
  'threads.movingTo': 'Flyttar till {project}…',
  'threads.bulkTagsNote': 'En tagg som du lägger till hamnar på alla; ✕ tar bort en tagg från alla.',
  'threads.bulkTagShare': '{n} av {count}',
  'threads.bulkTagsRemoved': 'Tas bort',
  'threads.slotsPaused': 'Pausade för en session:',
  'ask.key': 'Fråga om den här sidan',
};
