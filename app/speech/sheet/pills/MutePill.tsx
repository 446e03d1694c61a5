/*
 * A toggle pill for muting, whose icon, word and pressed state all follow `muted`; the caller owns
 * that value and changes it in `onClick`.
 */
import { useTranslate } from '~/i18n/runtime';
import { Pill } from '~/shell/ui/Pill';
import { SpeakerIcon } from '~/speech/player/kit/icons';

export function MutePill({ muted, disabled, onClick }: { muted: boolean; disabled?: boolean; onClick: () => void }) {
  const t = useTranslate();
  return (
    <Pill on={muted} disabled={disabled} onClick={onClick}>
      <SpeakerIcon muted={muted} /> {t(muted ? 'speech.muted' : 'speech.mute')}
    </Pill>
  );
}
