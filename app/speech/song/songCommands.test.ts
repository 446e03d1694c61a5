import { expect, test, vi } from 'vitest';
import { setSongSteering, songVoiceCommand } from './songCommands';

test('a command runs only while a song plays', () => {
  const song = { keep: vi.fn(), radio: vi.fn(), stop: vi.fn() };
  setSongSteering(song);
  expect(songVoiceCommand('keep playing')).toBe('keep');
  setSongSteering(null);
  expect(songVoiceCommand('keep playing')).toBeNull();
  expect(song.keep).toHaveBeenCalledOnce();
});
