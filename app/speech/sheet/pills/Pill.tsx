import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import { SpeakerIcon } from '~/speech/player/kit/icons';

/** A small key with an icon and a word. With `on` it is a toggle. */
export const Pill = ({ on, ...rest }: ButtonProps & { on?: boolean }) => (
  <Button className={classNames('pill', on && 'on')} aria-pressed={on} {...rest} />
);

export function MutePill({ muted, disabled, onClick }: { muted: boolean; disabled?: boolean; onClick: () => void }) {
  const t = useTranslate();
  return (
    <Pill on={muted} disabled={disabled} onClick={onClick}>
      <SpeakerIcon muted={muted} /> {t(muted ? 'speech.muted' : 'speech.mute')}
    </Pill>
  );
}
