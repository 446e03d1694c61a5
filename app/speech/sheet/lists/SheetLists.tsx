/*
 * Builds the two sides of the speech sheet's lists: what comes next, from waiting threads and the
 * radio, and what was played lately, split by kind. Feature flags of the followed server decide
 * which recent kinds exist, while the polled music state decides whether the radio takes part.
 * Picking a radio song sends the action and puts the answer straight into that same music state,
 * so the list need not wait for the next poll. The picked tab belongs to the caller.
 */
import { useState } from 'react';
import { sendMusicAction } from '~/core/api/media/music';
import { isAwaited } from '~/core/api/media/musicChanges';
import { useMusicPoll } from '~/core/api/media/nowPlaying';
import { useFeature } from '~/core/net/features/featureHooks';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import type { Id } from '~/lib/data/fields';
import { classNames } from '~/lib/dom/classNames';
import { ActionNote } from '~/shell/ui/feedback/ActionNote';
import { MusicAroundList } from '~/speech/song/log/MusicLogList';
import { replyServer } from '~/speech/store/speech';
import { useSpeech } from '~/speech/store/useSpeech';
import { type PlayerList, PlayerListTabs } from './PlayerListParts';
import { RecentReplies } from './RecentReplies';
import { RadioUpNext, radioCount, UpNextList } from './UpNextLists';

/**
 * The keys double as the set of recent kinds, because `RecentKind` is derived from them. A new
 * kind needs its label here first.
 */
const kindLabels = { chats: 'media.kindChats', bed: 'media.kindBacking', sing_out: 'media.kindOutros' } as const;
type RecentKind = keyof typeof kindLabels;

/** What was played lately, by kind: replies, the music under them, the songs after them. */
function RecentByKind({ kinds, head, onLeave }: { kinds: RecentKind[]; head: boolean; onLeave: () => void }) {
  const t = useTranslate();
  const [chosen, setChosen] = useState<RecentKind>('chats');
  // Joins the live flag and the session into one string, such as `true:abc`, which compares by
  // content. It is passed to the music list as `again`, so it changes when reading starts, stops
  // or moves to another session.
  const reading = useSpeech(({ now }) => `${now?.live}:${now?.session}`);
  // The choice is kept even when its kind is not on offer. With just `bed` and `sing_out`, the
  // initial `chats` falls back to `bed`, and `chats` shows again if it becomes available.
  const shown = kinds.includes(chosen) ? chosen : (kinds[0] ?? chosen);
  // A single kind is taken to be `chats`. That holds because `SheetLists` adds the two music kinds
  // together, never one alone.
  if (kinds.length === 1) return <RecentReplies head={head} onLeave={onLeave} />;
  return (
    <div className="player-list sheet-recent" data-testid="sheet-recent-list">
      {head && <h3>{t('speech.recentReplies')}</h3>}
      <fieldset className="pills" aria-label={t('speech.recentReplies')} data-testid="sheet-recent-kinds">
        {kinds.map((kind) => (
          <button
            key={kind}
            type="button"
            className={classNames('pill player-kind', kind === shown && 'on')}
            aria-pressed={kind === shown}
            onClick={() => setChosen(kind)}
          >
            {t(kindLabels[kind])}
          </button>
        ))}
      </fieldset>
      {shown === 'chats' ? (
        <RecentReplies head={false} onLeave={onLeave} />
      ) : (
        <MusicAroundList kind={shown} again={reading} />
      )}
    </div>
  );
}

interface SheetListsProps {
  picked: PlayerList | undefined;
  onPick: (list: PlayerList) => void;
  onLeave: () => void;
}

/** The lists at the end of the speech sheet. */
export function SheetLists({ picked, onPick, onLeave }: SheetListsProps) {
  const t = useTranslate();
  const waiting = useSpeech(({ now }) => now?.up_next.length ?? 0);
  const [music, setMusic] = useMusicPoll(true);
  const action = useAction({ quiet: true });
  const server = useSpeech(replyServer);
  const hasReplies = useFeature('speech_recent', server);
  const hasMusicLog = useFeature('speech_music_log', server);

  // A radio that is switched off counts as no radio, so its songs reach neither the list nor the
  // count.
  const radio = music?.data.radio?.on ? music.data.radio : undefined;
  // While one action runs, every song waits. After that, a song still waits as long as its own
  // play request is awaited in the music state.
  const waits = (play: Id) => action.busy || isAwaited(music?.data, 'radio', { play });
  const play = (song: Id) => action.run('play', async () => setMusic(await sendMusicAction('radio', { play: song })));
  // A radio that is on is enough, even with no songs lined up yet, because its section then says
  // that it is still searching.
  const hasNext = waiting > 0 || radio !== undefined;
  const kinds: RecentKind[] = [];
  if (hasReplies) kinds.push('chats');
  if (hasMusicLog) kinds.push('bed', 'sing_out');

  // The count adds both sources: 2 threads with a radio of 5 listed and 10 unlisted songs give 17.
  // The recent list gets its own heading just when there is nothing up next.
  return (
    <PlayerListTabs
      picked={picked}
      onPick={onPick}
      count={waiting + (radio ? radioCount(radio) : 0)}
      recent={kinds.length > 0 && <RecentByKind kinds={kinds} head={!hasNext} onLeave={onLeave} />}
      next={
        hasNext && (
          <>
            <UpNextList label={t('media.kindChats')} />
            {radio && <RadioUpNext radio={radio} label={t('media.radio')} waits={waits} onPlay={play} />}
            <ActionNote of={action} />
          </>
        )
      }
    />
  );
}
