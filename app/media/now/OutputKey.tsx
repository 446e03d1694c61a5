import { ChevronDown, Volume2 } from 'lucide-react';
import { useTranslate } from '~/i18n/runtime';
import { useMediaPage } from '~/media/page/pageContext';
import { outputLabel } from '~/media/player/playback';
import { useMusic } from '~/media/player/usePlayer';

/** Says where music plays, and opens the chooser. `short` shows the output's name alone. */
export function OutputKey({ short }: { short?: boolean }) {
  const t = useTranslate();
  const page = useMediaPage();
  const where = useMusic((data) => outputLabel(data.where));
  const label = where ? t('media.playsOn', { where }) : t('media.playsOnDefault');
  return (
    <button type="button" className="pill" aria-label={label} onClick={() => page.openSheet({ name: 'output' })}>
      <Volume2 size="1.1em" aria-hidden /> {short ? where || t('media.whereDefault') : label}
      <ChevronDown size="1em" aria-hidden />
    </button>
  );
}
