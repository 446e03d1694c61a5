/*
 * Shows where the phone's microphone and speaker are and lets the user move them. The route is
 * read by a poll and again when the window regains focus, and a move replaces it with the answer
 * it gets. Until a first reading arrives, just the output picker's pill is drawn.
 */
import { Headphones } from 'lucide-react';
import { useEffect, useState } from 'react';
import {
  type AudioRouteState,
  openOutputSwitcher,
  readAudioRoute,
  setAudioRoute,
} from '~/core/native/speech/audioRoute';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { Pill } from '~/shell/ui/Pill';
import { SpeakerIcon } from '~/speech/player/kit/icons';
import { routeTexts } from './routeTexts';

const routePollMs = 2_000;

function useAudioRoute() {
  const [route, setRoute] = useState<AudioRouteState | null>(null);
  const read = async (signal: AbortSignal) => {
    const answer = await readAudioRoute();
    // A reading that was aborted while it waited is dropped, so it cannot overwrite a newer route.
    if (!signal.aborted) setRoute(answer);
  };
  const { runNow: readNow, restart } = usePoller(read, () => routePollMs);
  useEffect(() => {
    window.addEventListener('focus', readNow);
    return () => window.removeEventListener('focus', readNow);
  }, [readNow]);

  const move = async (to: Parameters<typeof setAudioRoute>[0]) => {
    // The poller is restarted on both sides of the change, so polling starts afresh around it.
    restart();
    const moved = await setAudioRoute(to);
    restart();
    // Without an answer the route on screen stays as it was, and the next reading corrects it if
    // needed.
    if (moved) setRoute(moved);
  };
  return { route, move };
}

/**
 * Gives the side to move to. With the microphone on the earbuds and the speaker on the phone,
 * `onEarbuds` is false, so the device pill sends both to the earbuds.
 */
const otherPlace = (onEarbuds: boolean) => (onEarbuds ? 'phone' : 'earbuds');

/** The phone's own output picker, and where its microphone and speaker are. */
export function PhoneRoutePills() {
  const t = useTranslate();
  const { route, move } = useAudioRoute();
  const texts = route && routeTexts(t, route);
  return (
    <>
      <Pill onClick={() => openOutputSwitcher()}>
        <SpeakerIcon /> {t('speech.output')}
      </Pill>
      {texts && (
        <>
          <Pill
            on={texts.onEarbuds}
            title={t('speech.earbudsHint', { device: texts.device })}
            onClick={() => move({ mic: otherPlace(texts.onEarbuds), speaker: otherPlace(texts.onEarbuds) })}
          >
            <Headphones size="1em" aria-hidden /> {texts.device}
          </Pill>
          {route.micSupported && (
            <Pill onClick={() => move({ mic: otherPlace(route.mic === 'earbuds') })}>{texts.mic}</Pill>
          )}
          <Pill onClick={() => move({ speaker: otherPlace(route.speaker === 'earbuds') })}>{texts.speaker}</Pill>
        </>
      )}
    </>
  );
}
