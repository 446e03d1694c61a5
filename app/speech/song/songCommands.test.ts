import { expect, test, vi } from 'vitest';
import { spokenPhrases } from '~/i18n/spokenPhrases';
import { matchSongCommand, setSongSteering, songVoiceCommand } from './songCommands';

test.each([
  ['Please keep playing!', 'keep'],
  ['please stop the music please', 'stop'],
  ["S'il te plaît, arrête la musique", 'stop'],
  ['Start the radio please please', 'radio'],
  ['音楽を止めてください。', 'stop'],
  ['please keep playing the song now', null],
  ['stop', null],
  ['please', null],
])('“%s” is %s', (heard, command) => expect(matchSongCommand(heard)).toBe(command));

test.each(Object.entries(spokenPhrases))('the phrases of the hint are understood in %s', (_, phrases) => {
  expect(phrases['song.hint']?.map(matchSongCommand)).toEqual(['keep', 'radio', 'stop']);
});

test('a command runs only while a song plays', () => {
  const song = { keep: vi.fn(), radio: vi.fn(), stop: vi.fn() };
  setSongSteering(song);
  expect(songVoiceCommand('keep playing')).toBe('keep');
  setSongSteering(null);
  expect(songVoiceCommand('keep playing')).toBeNull();
  expect(song.keep).toHaveBeenCalledOnce();
});
