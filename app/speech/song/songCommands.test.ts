/*
 * Checks when heard words steer a song. Both tests go through `songVoiceCommand`, which reads the
 * steering that the module holds: the first sets it directly, the second leaves that to the song
 * watch.
 */
import { expect, test, vi } from 'vitest';
import { setSongSteering, songVoiceCommand } from './songCommands';
import { currentSong } from './state/playingSong';
import { startSongWatch } from './state/songWatch';
import { songReading } from './state/testSong';

test('a command runs only while a song plays', () => {
  const song = { keep: vi.fn(), radio: vi.fn(), stop: vi.fn() };
  setSongSteering(song);
  expect(songVoiceCommand('keep playing')).toBe('keep');
  setSongSteering(null);
  expect(songVoiceCommand('keep playing')).toBeNull();
  // Once in all: the second call found no steering and ran nothing.
  expect(song.keep).toHaveBeenCalledOnce();
});

test('“Start the radio” stays text while the song has no radio', () => {
  const heardWith = (video_id: string) => {
    currentSong.set({ ...songReading({ video_id }), at: 0, server: '' });
    // The song is set before the watch starts, so the watch must take up one that is already
    // there.
    const stop = startSongWatch();
    const command = songVoiceCommand('Start the radio');
    stop();
    return command;
  };
  expect(['', 'abcdefghijk'].map(heardWith)).toEqual([null, 'radio']);
});
