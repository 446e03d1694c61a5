/*
 * Names the output on which music plays and, when an output is known, makes that name a button
 * that opens the chooser sheet. The label and the visible text both come from the same music
 * state.
 */
import { ChevronDown, Volume2 } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { useMediaPage } from '~/media/page/mediaContext';
import { outputLabel } from '~/media/player/playback';
import { useMusic } from '~/media/player/usePlayer';

/** Says where music plays, and opens the chooser if there is a choice. `short` shows the output's name alone. */
export function OutputKey({ short }: { short?: boolean }) {
  const t = useTranslate();
  const page = useMediaPage();
  const output = useMusic((data) => data.where);
  const where = outputLabel(output);
  // The full sentence stays the button's accessible label even when `short` cuts the visible text
  // to the name.
  const label = where ? t('media.playsOn', { where }) : t('media.playsOnDefault');
  const face = (
    <>
      <Volume2 size="1.1em" aria-hidden /> {short ? where || t('media.whereDefault') : label}
    </>
  );
  // The sheet is opened with the output itself, so without one there is only plain text.
  if (!output) return <span className="output-text">{face}</span>;
  return (
    <button
      type="button"
      className="pill"
      aria-label={label}
      onClick={() => page.openSheet({ name: 'output', output })}
    >
      {face}
      <ChevronDown size="1em" aria-hidden />
    </button>
  );
}
