import { type SongCommand, songCommandPhrases } from './songCommandPhrases';

const commands: SongCommand[] = ['keep', 'radio', 'stop'];

// biome-ignore format: a short table
const pleaseWords = [
  'please', 'bitte', 'por favor', 's’il te plaît', 's’il vous plaît', 'per favore', 'tack', 'snälla', '请', 'ください',
];
const closingPleaseWords = [...pleaseWords, 's’il t’plaît'];

/** A text without accents, capitals, punctuation and spaces. */
const normaliseSongPhrase = (text: string) =>
  text
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase()
    .replace(/[.,!?;:'"。、！？・«»“”‘’\s]+/g, '');

function withoutPlease(text: string): string {
  const opening = pleaseWords.map(normaliseSongPhrase).find((word) => text.startsWith(word));
  if (opening) return text.slice(opening.length);
  const closing = closingPleaseWords.map(normaliseSongPhrase).find((word) => text.endsWith(word));
  return closing ? text.slice(0, -closing.length) : text;
}

/** The command that a whole text is, with or without a please before and after it. */
export function matchSongCommand(heard: string): SongCommand | null {
  const said = withoutPlease(withoutPlease(normaliseSongPhrase(heard)));
  const isSaid = (phrase: string) => normaliseSongPhrase(phrase) === said;
  return commands.find((command) => songCommandPhrases[command].some(isSaid)) ?? null;
}

/** What each command does to the song that plays. */
export type SongSteering = Record<SongCommand, () => unknown>;

let steering: SongSteering | null = null;

/** Says how to steer the song that plays beside the replies now, or that none does. */
export function setSongSteering(song: SongSteering | null): void {
  steering = song;
}

/** Runs heard words as a command for the playing song. Null when they are ordinary speech, or no song plays. */
export function songVoiceCommand(heard: string): SongCommand | null {
  const command = steering && matchSongCommand(heard);
  if (command) void steering?.[command]();
  return command;
}
