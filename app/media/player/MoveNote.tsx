/*
 * Shows a note while the music moves to another output, or one with the error if that failed;
 * otherwise, and before the first answer, it renders nothing.
 */
import { useTranslate } from '~/i18n/runtime';
import { Note } from '~/shell/ui/Note';
import { useMusic } from './MusicPlayer';
import { whereLabel } from './playback';

/** How the music gets on that moves to another output. */
export function MoveNote() {
  const t = useTranslate();
  const move = useMusic((data) => data.move);
  const where = useMusic((data) => whereLabel(data.where, data.move?.to ?? ''));
  if (move?.state === 'moving') return <Note>{t('media.moving', { where })}</Note>;
  return move?.state === 'failed' && <Note failed>{t('media.moveFailed', { error: move.error })}</Note>;
}
