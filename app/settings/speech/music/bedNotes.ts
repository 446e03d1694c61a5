import type { MusicBed } from '~/core/api/media/musicBed';

/** The source that the music comes from; none when it is off, or the server lists no sources. */
export const chosenSource = (bed: MusicBed) => bed.sources.find(({ id }) => id === bed.source);

const labelOf = (choices: { id: string; label: string }[] | undefined, id: string) =>
  choices?.find((choice) => choice.id === id)?.label || id;

/** What the automatic choice stands for at the moment; empty while it is not chosen. */
export function automaticNow(bed: MusicBed): string {
  if (bed.sources.length === 0) return bed.choice === 'auto' ? labelOf(bed.choices, bed.auto_now) : '';
  return bed.source !== 'off' && bed.style === 'auto' ? labelOf(chosenSource(bed)?.styles, bed.auto_style) : '';
}

/** What the server says about the chosen source: why it or one of its other targets cannot be used, and its note. */
export function sourceNotes(bed: MusicBed): string[] {
  const source = chosenSource(bed);
  if (!source) return [];
  const closedTargets = source.targets.filter(({ available, target }) => !available && target !== bed.target);
  return [
    source.available ? '' : source.reason,
    ...closedTargets.map(({ label, reason }) => `${label}: ${reason}`),
    source.note,
  ].filter(Boolean);
}
