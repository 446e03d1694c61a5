import { useTranslate } from '~/i18n/runtime';
import { useMusic, usePlayer, usePlayerBusy } from '~/media/player/usePlayer';
import { RadioUpNext, radioCount } from '~/speech/sheet/lists/RadioUpNext';
import { UpNextList } from '~/speech/sheet/lists/UpNextList';
import { useSpeech } from '~/speech/store/useSpeech';

const useRunningRadio = () => useMusic(({ radio }) => (radio?.on ? radio : undefined));

/** How many songs and replies wait; undefined when there is no queue to show. */
export function useQueueCount(): number | undefined {
  const radio = useRunningRadio();
  const replies = useSpeech(({ now }) => now?.up_next.length ?? 0);
  return radio ? radioCount(radio) + replies : replies || undefined;
}

/** What the radio plays next, and the replies that wait to be read. */
export function NowQueue() {
  const t = useTranslate();
  const player = usePlayer();
  const busy = usePlayerBusy();
  const radio = useRunningRadio();
  return (
    <div className="now-queue" data-testid="now-queue">
      {radio && (
        <RadioUpNext
          radio={radio}
          label={t('media.radio')}
          busy={busy}
          onPlay={(play) => player.act('radio', { play })}
        />
      )}
      <UpNextList label={t('media.kindChats')} />
    </div>
  );
}
