/*
 * Draws the keys in a thread's row that play, pause and resume its spoken replies. They share
 * RowKey, which handles the press itself so that the link around it isn't followed. UnreadPlayKey
 * sends a replay command to the thread's server and follows the speech there once that has worked.
 * PlayingKey reads the speech store instead, and shows a plain mark, a resume key or a pause key
 * according to what is being read.
 */
import { Pause, Play } from 'lucide-react';
import { type SyntheticEvent, useState } from 'react';
import { sendSpeechCommand } from '~/core/api/speech/speech';
import { useFeature } from '~/core/net/features/featureHooks';
import { serverOf } from '~/core/net/routing/threadServers';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { classNames } from '~/lib/dom/classNames';
import { useLongPress } from '~/shell/gestures/useLongPress';
import { Button, type ButtonProps } from '~/shell/ui/Button';
import { askVoice } from '~/speech/output/browserVoice';
import { markNowHeard, markSessionHeard } from '~/speech/store/heardMarks';
import { PlayingMark } from '~/speech/store/PlayingMark';
import { noteAskedFor } from '~/speech/store/playUnheard';
import { followSpeech, replyServer } from '~/speech/store/speech';
import { useHeldCount, usePlayingState, useSpeech, useSpeechActions } from '~/speech/store/useSpeech';
import './playKeys.css';

interface RowKeyProps extends ButtonProps {
  label: string;
  onTap: () => void;
  onHold?: () => void;
}

const keepFromRow = (event: SyntheticEvent) => event.stopPropagation();

/**
 * Both calls are needed: stopping the event keeps it from the row's own handlers, but the browser
 * would still follow the link if its default weren't prevented.
 */
function keepFromLink(event: SyntheticEvent): void {
  event.preventDefault();
  event.stopPropagation();
}

/** A key inside a row's link, whose presses neither reach the row nor navigate. */
function RowKey({ label, onTap, onHold, className, ...rest }: RowKeyProps) {
  // `rest` is spread last, so a handler passed in it replaces the one set here. `className` is
  // taken out first and is merged instead.
  return (
    <Button
      className={classNames('row-key', className)}
      title={label}
      aria-label={label}
      onPointerDown={keepFromRow}
      {...useLongPress(onHold)}
      onContextMenu={keepFromLink}
      onClick={(event) => {
        keepFromLink(event);
        onTap();
      }}
      {...rest}
    />
  );
}

/** Resolves to whether it worked. */
const playUnheard = (session: string, server: string): Promise<boolean> =>
  sendSpeechCommand('replay-unheard', undefined, { session }, server).then(
    () => true,
    () => false,
  );

interface UnreadPlayKeyProps {
  session: string;
  onFailed: () => void;
}

/** Plays a thread's unheard replies; holding it marks them heard. */
export function UnreadPlayKey({ session, onFailed }: UnreadPlayKeyProps) {
  const t = useTranslate();
  const [busy, setBusy] = useState(false);
  const canMarkHeard = useFeature('mark_heard_ids', serverOf(session));
  // This return has to stay below the hooks, whose number must be the same in every render.
  if (usePlayingState(session)) return null;

  async function play() {
    setBusy(true);
    const fail = noteAskedFor(session);
    // Read once, so that the command, the voice and the following all use the same server even
    // after the wait.
    const server = serverOf(session);
    // A rejected command arrives here as false, not as an exception, so a failure still reaches
    // the line that ends `busy`.
    if (await playUnheard(session, server)) {
      askVoice(server);
      followSpeech(server);
    } else {
      fail();
      onFailed();
    }
    setBusy(false);
  }
  return (
    <RowKey
      className="unread-dot unread-play"
      data-testid="unread-play"
      label={t('threads.playUnheard')}
      waits={busy}
      onTap={play}
      onHold={canMarkHeard ? () => void markSessionHeard(session) : undefined}
    >
      <span className="row-key-disc">
        <Play aria-hidden />
      </span>
    </RowKey>
  );
}

/**
 * Takes no session and reads whatever the speech store has as `now`. It therefore fits only the
 * thread being read, which PlayingKey checks before it renders this.
 */
function ResumeKey() {
  const t = useTranslate();
  const { toggle, refresh } = useSpeechActions();
  const position = useSpeech(({ now }) => now?.pos);
  const duration = useSpeech(({ now }) => now?.dur);
  const holding = useHeldCount() > 0;
  const canMarkHeard = useFeature('mark_heard_now', useSpeech(replyServer));
  // Position 0 is still formatted, as only undefined gives the empty text. Without a time the
  // label is the general one and the small print is left out; a missing or zero duration leaves
  // the time alone.
  const time = position === undefined ? '' : formatClock(position);
  return (
    <RowKey
      className={classNames('msg-key resume playing-key-resume', holding && 'holding')}
      data-testid="playing-key"
      label={time ? t('thread.resumeAt', { time }) : t('speech.resume')}
      onTap={() => void toggle()}
      onHold={canMarkHeard ? () => void markNowHeard(refresh) : undefined}
    >
      <Play aria-hidden />
      <span>{t('thread.resume')}</span>
      {time && <small>{duration ? `${time} / ${formatClock(duration)}` : time}</small>}
    </RowKey>
  );
}

/** Pauses or resumes a thread's reply while it is the one being read; otherwise only the thread's playing mark. */
export function PlayingKey({ session }: { session: string }) {
  const t = useTranslate();
  const { toggle } = useSpeechActions();
  const isBeingRead = useSpeech(({ now }) => now?.live === true && now.session === session);
  const state = usePlayingState(session);
  // This comes before the check for a pause, because ResumeKey would act on another thread's
  // speech here. Any state but 'paused' then gets the pause key.
  if (!isBeingRead) return <PlayingMark session={session} />;
  if (state === 'paused') return <ResumeKey />;
  return (
    <RowKey
      className="playing-key speaking"
      data-testid="playing-key"
      label={t('speech.pause')}
      onTap={() => void toggle()}
    >
      <PlayingMark session={session} />
      <span className="row-key-disc">
        <Pause aria-hidden />
      </span>
    </RowKey>
  );
}
