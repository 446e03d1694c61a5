/*
 * Builds the row of smaller actions in the speech sheet: recent replies, talking to the thread,
 * ending or muting the sound, and choosing where it goes. Which pills appear depends on the
 * features of the reply's server, on the speech state and on the platform. Most actions go to the
 * speech store or back to the sheet through callbacks. The phone's audio route is the exception:
 * it is polled and changed here, and its state lives only as long as the phone pills are mounted.
 */
import { Check, Headphones } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useNavigate } from 'react-router';
import { isNative } from '~/core/device/bridge';
import {
  type AudioRouteState,
  openOutputSwitcher,
  readAudioRoute,
  setAudioRoute,
} from '~/core/native/speech/audioRoute';
import { useFeature } from '~/core/net/features/featureHooks';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useLongPress } from '~/shell/gestures/useLongPress';
import type { ButtonProps } from '~/shell/ui/Button';
import { Pill } from '~/shell/ui/Pill';
import { WebDevicePills } from '~/speech/output/WebDevicePills';
import { EndIcon, NowPlayingIcon, PlaylistIcon, SpeakerIcon, StopIcon, TalkIcon } from '~/speech/player/kit/icons';
import { usePlayerPress } from '~/speech/player/kit/usePlayerPress';
import { useTalkTo } from '~/speech/player/useTalkTo';
import { markNowHeard } from '~/speech/store/heardMarks';
import { replyServer } from '~/speech/store/speech';
import { useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import { MutePill } from './Knobs';
import { routeTexts } from './routeTexts';

/**
 * Milliseconds between two reads of the route, which can also change outside the app.
 */
const routePollMs = 2_000;

/**
 * Holds the last route read, null until the first answer arrives. Reads come from the poller and
 * from the window gaining focus, while a move sets the route directly from its own answer.
 */
function useAudioRoute() {
  const [route, setRoute] = useState<AudioRouteState | null>(null);
  const read = async (signal: AbortSignal) => {
    const answer = await readAudioRoute();
    // A read whose signal was aborted while it waited must not overwrite a newer route.
    if (!signal.aborted) setRoute(answer);
  };
  const { runNow: readNow, restart } = usePoller(read, () => routePollMs);
  // Coming back to the window, for instance from the system's output picker, asks for a read
  // without waiting for the next poll.
  useEffect(() => {
    window.addEventListener('focus', readNow);
    return () => window.removeEventListener('focus', readNow);
  }, [readNow]);

  // Takes a change of microphone, speaker or both; a part that is left out is not mentioned in the
  // request.
  const move = async (to: Parameters<typeof setAudioRoute>[0]) => {
    // The poller is restarted on both sides of the change, since a read begun before it can carry
    // the old route.
    restart();
    const moved = await setAudioRoute(to);
    restart();
    // An empty answer leaves the shown route as it was, to be corrected by a later read.
    if (moved) setRoute(moved);
  };
  return { route, move };
}

/**
 * Gives the target of a toggle: true, for now on the earbuds, leads to 'phone', and false to
 * 'earbuds'. The device pill sends one target for both microphone and speaker, so it brings them
 * together even if they were apart.
 */
const otherPlace = (onEarbuds: boolean) => (onEarbuds ? 'phone' : 'earbuds');

/** The phone's own output picker, and where its microphone and speaker are. */
function PhoneRoutePills() {
  const t = useTranslate();
  const { route, move } = useAudioRoute();
  // Stays null until a route has been read. Until then only the output picker shows, as the other
  // pills have no current place to toggle from.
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

/** A pill that ends what is heard, or nothing when that has ended. */
function EndPill({ onClick, ...rest }: { onClick: () => unknown } & Omit<ButtonProps, 'onClick'>) {
  // The click goes through the press hook, which also saw the pointer go down, instead of straight
  // to onClick. The hook therefore has the say over whether the action runs.
  const press = usePlayerPress();
  return <Pill {...rest} onPointerDownCapture={press.onPointerDownCapture} onClick={() => press.run(onClick)} />;
}

/** Tap to dictate to the thread, hold for hands-free. */
function TalkPill({ session, title, onClose }: { session: string; title: string; onClose: () => void }) {
  const t = useTranslate();
  const talkTo = useTalkTo();
  const press = usePlayerPress();
  // Tap and hold share this path and differ only in the mode they pass.
  const talk = (mode: 'dictate' | 'handsFree') =>
    press.run(() => {
      // Closing comes first, so the sheet is out of the way of the page or dock that talkTo leads
      // to.
      onClose();
      talkTo(session, title, mode);
    });
  const hold = useLongPress(() => talk('handsFree'), { vibrationMs: 20 });
  const label = t('speech.talkLabel');
  return (
    <Pill
      data-testid="sheet-mic"
      aria-label={label}
      title={label}
      onPointerDownCapture={press.onPointerDownCapture}
      onClick={() => talk('dictate')}
      {...hold}
    >
      <TalkIcon /> {t('speech.talk')}
    </Pill>
  );
}

interface SheetPillsProps {
  session: string | null;
  title: string;
  onRecent: () => void;
  onOutput: () => void;
  onClose: () => void;
}

/** The speech sheet's lesser actions, and where the sound goes. */
export function SheetPills({ session, title, onRecent, onOutput, onClose }: SheetPillsProps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const { ctl, refresh } = useSpeechActions();
  // Comparing with true turns a missing record into false, so with nothing read the pills for
  // ending and marking are disabled.
  const live = useSpeech(({ now }) => now?.live === true);
  const thinking = useSpeech(({ now }) => now?.thinking === true);
  const muted = useSpeech(({ now }) => now?.muted === true);
  const server = useSpeech(replyServer);
  // Features are looked up for the server of the reply, and a pill whose feature that server lacks
  // is left out rather than disabled.
  const hasRecent = useFeature('speech_recent', server);
  const marksHeard = useFeature('mark_heard_now', server);
  const openNowPlaying = () => {
    onClose();
    void navigate('/media', { state: { tab: 'now' } });
  };

  // Only one kind of output pills is mounted: the phone's own inside the row on native, the web
  // devices below it elsewhere. Route polling thus runs on native alone. Mute, unlike the ending
  // pills, stays usable when nothing is live.
  return (
    <>
      <div className="pills">
        {hasRecent && (
          <Pill data-testid="sheet-recent" onClick={onRecent}>
            <PlaylistIcon /> {t('speech.recentReplies')}
          </Pill>
        )}
        {session && <TalkPill session={session} title={title} onClose={onClose} />}
        {live && !thinking && (
          <Pill data-testid="sheet-now-playing" onClick={openNowPlaying}>
            <NowPlayingIcon /> {t('speech.nowPlaying')}
          </Pill>
        )}
        <EndPill disabled={!live} onClick={() => ctl('jump-end')}>
          <EndIcon /> {t('speech.endOfReply')}
        </EndPill>
        {marksHeard && (
          <EndPill data-testid="sheet-mark-heard" disabled={!live} onClick={() => markNowHeard(refresh)}>
            <Check size="1em" aria-hidden /> {t('speech.markHeard')}
          </EndPill>
        )}
        <EndPill data-testid="sheet-stop" disabled={!live} onClick={() => ctl('stop')}>
          <StopIcon /> {t('speech.stop')}
        </EndPill>
        <MutePill muted={muted} onClick={() => ctl('mute')} />
        <Pill onClick={onOutput}>
          <SpeakerIcon /> {t('thread.speechOutput')}
        </Pill>
        {isNative() && <PhoneRoutePills />}
      </div>
      {!isNative() && <WebDevicePills />}
    </>
  );
}
