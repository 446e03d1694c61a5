/*
 * Shows the music under long replies and lets the user change it, all from one MusicBed record in
 * the settings data. The record comes in two shapes: with a list of sources, where a source and a
 * style are chosen, or without one, where a single list of choices takes their place. A change
 * goes through musicBed.change, which gets the record as it should look afterwards, or a function
 * that makes it, together with the request that saves it. Labels, notes and sliders come from the
 * server, so the code leaves out what it cannot draw.
 */
import { type MusicBed, saveMusicBedSettings, setMusicBedChoice, setMusicBedSource } from '~/core/api/media/musicBed';
import { WebLink } from '~/devices/WebLink';
import { translate } from '~/i18n/runtime';
import { Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { SelectRow } from '~/shell/ui/rows/SelectRow';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { MusicBedRange } from '~/speech/song/levels/LevelRows';
import { isValidRange } from '~/speech/song/levels/levelRules';

/**
 * The const assertion keeps the keys as literal types instead of plain strings. BedChoice, Credit
 * and MusicBedSection all take their texts from this one list.
 */
export const musicBedTexts = [
  'settings.musicBed',
  'settings.musicBedOff',
  'settings.musicBedAuto',
  'settings.musicBedSource',
  'settings.musicBedStyle',
  'settings.musicBedNowPlaying',
  'settings.musicBedLastPlayed',
  'settings.musicBedSourceLink',
  'settings.musicBedNote',
  'settings.musicBedNow',
] as const;

/** The source that the music comes from; none when it is off, or the server lists no sources. */
const chosenSource = (bed: MusicBed) => bed.sources.find(({ id }) => id === bed.source);

/**
 * Falls back to the id when there is no list, when the id is not in it, and also when its label is
 * empty: id 'calm' with label '' gives 'calm'.
 */
const labelOf = (choices: { id: string; label: string }[] | undefined, id: string) =>
  choices?.find((choice) => choice.id === id)?.label || id;

/** What the automatic choice stands for at the moment; empty while it is not chosen. */
function automaticNow(bed: MusicBed): string {
  // Without sources the automatic choice is a choice of its own, and auto_now names what it plays.
  if (bed.sources.length === 0) return bed.choice === 'auto' ? labelOf(bed.choices, bed.auto_now) : '';
  // With sources only the style can be automatic. Style 'auto' with auto_style 'calm' gives the
  // label of 'calm' among the source's styles; a source that is off gives an empty text, which
  // leaves the sentence out of the section.
  return bed.source !== 'off' && bed.style === 'auto' ? labelOf(chosenSource(bed)?.styles, bed.auto_style) : '';
}

/** What the server says about the chosen source: why it or one of its other targets cannot be used, and its note. */
function sourceNotes(bed: MusicBed): string[] {
  const source = chosenSource(bed);
  if (!source) return [];
  // The target in use is left out here, so only the other unavailable targets get a line with
  // their reason.
  const closedTargets = source.targets.filter(({ available, target }) => !available && target !== bed.target);
  // Empty texts are dropped at the end, so an available source without a note or closed targets
  // gives an empty list. The section uses the texts themselves as React keys, so they need to
  // differ from one another.
  return [
    source.available ? '' : source.reason,
    ...closedTargets.map(({ label, reason }) => translate('common.labelled', { label, value: reason })),
    source.note,
  ].filter(Boolean);
}

/** A source and its style; or, where the server lists no sources, one list of choices. */
function BedChoice({ bed }: { bed: MusicBed }) {
  const t = useTexts(musicBedTexts);
  const { current: server, musicBed } = useSettings();
  const { change } = musicBed;
  // The ids 'off' and 'auto' are worded by the app and their own label is ignored. That is why the
  // 'off' entry added to the sources below can carry an empty label.
  const option = ({ id, label }: { id: string; label: string }) => {
    if (id === 'off') return { value: id, label: t('settings.musicBedOff') };
    return { value: id, label: id === 'auto' ? t('settings.musicBedAuto') : label };
  };

  if (bed.sources.length === 0) {
    return (
      <SelectRow
        label={t('settings.musicBed')}
        value={bed.choice}
        options={bed.choices?.map(option) ?? []}
        onChange={(choice) => change({ ...bed, choice }, () => setMusicBedChoice(choice, server))}
      />
    );
  }

  // Source and style are saved together in one request. Picking another source passes 'auto' as
  // its style, because styles belong to a source and the old one may not exist in the new.
  const choose = (source: string, style: string) =>
    change({ ...bed, source, style }, () => setMusicBedSource(source, style, server), 'source');
  // Undefined when the source is off or unknown, which hides the style row.
  const styles = chosenSource(bed)?.styles;
  return (
    <>
      <SelectRow
        label={t('settings.musicBedSource')}
        value={bed.source}
        options={[{ id: 'off', label: '' }, ...bed.sources].map(option)}
        onChange={(source) => choose(source, 'auto')}
      />
      {styles && (
        <SelectRow
          label={t('settings.musicBedStyle')}
          value={bed.style}
          options={styles.map(option)}
          onChange={(style) => choose(bed.source, style)}
        />
      )}
    </>
  );
}

function Credit({ now }: Pick<MusicBed, 'now'>) {
  const t = useTexts(musicBedTexts);
  if (!now?.credit?.title) return null;
  const { title, creator, license, url } = now.credit;
  return (
    <p className="hint">
      {t(now.playing ? 'settings.musicBedNowPlaying' : 'settings.musicBedLastPlayed', {
        title,
        creator: creator || '?',
      })}
      {license && ` (${license})`}{' '}
      {url && (
        <WebLink className="link" url={url}>
          {t('settings.musicBedSourceLink')}
        </WebLink>
      )}
    </p>
  );
}

/** The switches and sliders that the server describes. */
function BedSettings({ bed }: { bed: MusicBed }) {
  const { current: server, musicBed } = useSettings();
  // A null goes to the server as it is, while the shown setting keeps its old value until an
  // answer brings another. The ?? lets false and 0 through as real values.
  const save = (id: string, value: number | boolean | null) => {
    const changed = (one: MusicBed['settings'][number]) =>
      one.id === id ? { ...one, value: value ?? one.value } : one;
    // The new record is made from the current one by a function, so a change to one setting does
    // not put back old values of the others. The last argument differs for each setting.
    musicBed.change(
      (now) => ({ ...now, settings: now.settings.map(changed) }),
      () => saveMusicBedSettings({ [id]: value }, server),
      `setting ${id}`,
    );
  };
  // A setting without a label, of a kind other than 'bool' or 'range', or with an invalid range
  // draws nothing, and the rest still show.
  return bed.settings.map((setting) => {
    const { id, kind, label, hint, value } = setting;
    if (!label) return null;
    if (kind === 'bool') {
      return <SwitchRow key={id} label={label} hint={hint} checked={value === true} onChange={(on) => save(id, on)} />;
    }
    if (kind !== 'range' || !isValidRange(setting)) return null;
    return <MusicBedRange key={id} setting={setting} send={(level) => save(id, level)} />;
  });
}

/** The music under long replies. */
export function MusicBedSection() {
  const t = useTexts(musicBedTexts);
  const { value: bed, error } = useSettings().musicBed;
  if (!bed) return null;
  const mood = automaticNow(bed);
  return (
    <Section title={t('settings.musicBed')}>
      <BedChoice bed={bed} />
      <Stack>
        <p className="hint">
          {t('settings.musicBedNote')} {mood && t('settings.musicBedNow', { mood })}
        </p>
        {sourceNotes(bed).map((note) => (
          <p key={note} className="hint">
            {note}
          </p>
        ))}
        <Credit now={bed.now} />
      </Stack>
      <BedSettings bed={bed} />
      {error && <Note failed>{error}</Note>}
    </Section>
  );
}
