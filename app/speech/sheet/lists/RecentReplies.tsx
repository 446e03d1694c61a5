/*
 * Loads the replies a server has lately read aloud and draws them as rows that can be replayed,
 * opened as a thread or shown with the music around them. The server and the current speech moment
 * come from the speech store and drive both the list load and the music lookup, so the two follow
 * the same changes. A 404 marks that server as having no list, which stops the polling and makes
 * the component render nothing. Row ages are counted against the server's clock, not the device's.
 */
import { ChevronRight } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { Link } from 'react-router';
import { fetchRecentSpeech, type RecentReply } from '~/core/api/speech/speech';
import { ApiError } from '~/core/model/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { useServerNowAt } from '~/core/net/routing/serverClock';
import { formatAgo } from '~/i18n/formatAgo';
import { formatClock } from '~/i18n/formatClock';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useLoad } from '~/lib/async/useLoad';
import { classNames } from '~/lib/dom/classNames';
import { SortedKeys } from '~/shell/gestures/SortedKeys';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Pill } from '~/shell/ui/Pill';
import { PlayIcon } from '~/speech/player/kit/icons';
import { Equaliser, PlayerKey } from '~/speech/player/kit/PlayerKey';
import { replyTitle } from '~/speech/player/playerSteps';
import { isReply, speechMoment } from '~/speech/player/stepTargets';
import { useOpenThread } from '~/speech/player/useShownReply';
import { ReplyMusicLines, useReplyMusic } from '~/speech/song/log/ReplyMusicLines';
import { replayOnServer, replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { PlayRow } from './PlayerListParts';
import './lists.css';

/**
 * With 30 replies loaded and 8 shown, 22 sit behind the pill that unfolds the list.
 */
const recentListLimit = 30;
const recentShownCount = 8;
const recentPollMs = 20_000;

/** The recent replies, loaded again every 20 s and at each new speech moment. `missing`: the server has no such list. */
function useRecentList(server: string, moment: string) {
  // Holds the server that answered 404, not a plain flag, so switching to another server makes
  // `missing` false again without a reset.
  const [missingAt, setMissingAt] = useState<string>();
  const missing = missingAt === server;
  const load = (signal: AbortSignal) => fetchRecentSpeech(server, recentListLimit, signal);
  // A new server or moment changes the key and so asks for a fresh load. Once the server is marked
  // missing, null takes the key's place.
  const list = useLoad(missing ? null : [server, moment], load, { keepPrevious: true });
  // Skips the reload while a load is still running, so a slow answer is not overtaken by the next
  // poll.
  const refresh = async () => list.loading || list.reload();
  usePoller(refresh, () => recentPollMs, { enabled: !missing, restart: [moment] });
  // Sets state during render, which React allows for a component's own state. The `!missing` test
  // is what ends it: the repeated render finds the server marked and does not set it again.
  if (!missing && list.error instanceof ApiError && list.error.status === 404) setMissingAt(server);
  return { list, missing };
}

interface RecentRowProps {
  reply: RecentReply;
  /** How long ago it was read, in seconds. */
  age: number;
  onLeave?: () => void;
  /** The music that played around it. */
  music?: ReactNode;
}

function RecentRow({ reply, age, onLeave, music }: RecentRowProps) {
  const t = useTranslate();
  const openThread = useOpenThread();
  // The selector yields a plain boolean. A reply that is current but not live keeps the play icon.
  const playing = useSpeech(({ now }) => now?.live === true && isReply(reply, now));
  const title = replyTitle(t, reply);
  // A reply without a resume point has no `at_s`. When no time comes out, the row's label says
  // play instead of resume, and no stopping place is shown.
  const time = formatClock(reply.resume?.at_s);
  // Unheard wins over a stopping time, so a reply with both shows just the unheard mark.
  const state = reply.unheard ? t('speech.recentUnheard') : time && t('speech.recentStopped', { time });
  const open = () => {
    // Runs before the thread opens, so the caller can put its own surface away first.
    onLeave?.();
    openThread(reply.session, reply.title);
  };
  return (
    <li className={classNames(playing && 'on', Boolean(music) && 'has-music')} data-testid="recent-row">
      <PlayRow
        mark={playing ? <Equaliser on /> : <PlayIcon />}
        title={title}
        label={t(time ? 'speech.recentResume' : 'speech.recentPlay', { title, time })}
        onPlay={() => replayOnServer(reply.server, reply.id, reply.resume?.sentence)}
      >
        <span className="row-end">{formatAgo(t, age)}</span>
        <span className="row-text">{reply.text}</span>
        {state && <span className={classNames('row-state', reply.unheard && 'unheard')}>{state}</span>}
      </PlayRow>
      {reply.session && (
        <PlayerKey
          className="muted"
          data-testid="recent-open"
          label={t('speech.recentOpen', { title })}
          title={t('speech.openConversation')}
          onClick={open}
        >
          <ChevronRight size="1em" aria-hidden />
        </PlayerKey>
      )}
      {music && <div className="row-music">{music}</div>}
    </li>
  );
}

interface RecentRepliesProps {
  /** Called before the list navigates away. */
  onLeave?: () => void;
  /**
   * False when the surrounding component already shows the same heading.
   */
  head?: boolean;
}

/** The replies read aloud lately, each playable from where it stopped. */
export function RecentReplies({ onLeave, head = true }: RecentRepliesProps) {
  const t = useTranslate();
  const server = useSpeech(replyServer);
  const moment = useSpeech(speechMoment);
  const { list, missing } = useRecentList(server, moment);
  const hasMusicLog = useFeature('speech_music_log', server);
  // The hook has to run on every render, so a server without the music log passes false here
  // instead of skipping the call.
  const musicOf = useReplyMusic(hasMusicLog && server, moment, recentPollMs);
  // Given 20, the poll interval in seconds. A row's age is this value minus `reply.at`: 1000
  // against 940 gives 60 seconds.
  const seconds = useServerNowAt(recentPollMs / 1_000, server);
  const [expanded, setExpanded] = useState(false);
  // Must stay below the hooks above, since React needs the same hooks in the same order on each
  // render.
  if (missing) return null;

  const replies = list.data ?? [];
  // With 12 replies this is 4, the number named on the pill. With 8 or fewer it is zero or
  // negative and no pill is drawn.
  const folded = replies.length - recentShownCount;
  return (
    <section className="player-list" aria-label={t('speech.recentReplies')} data-testid="recent-replies">
      {head && <h3>{t('speech.recentReplies')}</h3>}
      {replies.length === 0 && <LoadState of={list} empty={t('speech.recentNone')} />}
      <ul className="recent-list">
        <SortedKeys>
          {(expanded ? replies : replies.slice(0, recentShownCount)).map((reply) => {
            // When there are no rows to show, `music` stays falsy and the row leaves out both its
            // music block and the `has-music` class.
            const rows = musicOf(reply);
            return (
              <RecentRow
                key={reply.id}
                reply={reply}
                age={seconds - reply.at}
                onLeave={onLeave}
                music={rows && <ReplyMusicLines rows={rows} />}
              />
            );
          })}
        </SortedKeys>
      </ul>
      <div className="pills">
        {folded > 0 && (
          <Pill aria-expanded={expanded} onClick={() => setExpanded(!expanded)}>
            {expanded ? t('speech.recentFewer') : t('speech.recentMore', { n: folded })}
          </Pill>
        )}
        {hasMusicLog && (
          <Link className="pill" to="/music-log" data-testid="music-log-open" onClick={onLeave}>
            {t('speech.musicLog')}
          </Link>
        )}
      </div>
    </section>
  );
}
