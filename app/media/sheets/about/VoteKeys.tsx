/*
 * Draws the vote keys for a song or a whole mix and sends each press through the player. The item
 * and the whole-mix switch decide the target; its key then selects the votes that the player has
 * learnt, which are laid over those the item came with. After a successful answer the new votes go
 * back into the player's state, and the keys redraw from there. A failed vote leaves that state
 * alone and reports through `onError`.
 */
import { Layers, Minus, Plus } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { ActionFields } from '~/core/api/media/transport';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { usePlayer, usePlayerState } from '~/media/player/MusicPlayer';
import { type Votes, votesAfter } from '~/media/player/votes';
import { WaitingContext } from '~/shell/ui/Button';
import { Key } from '~/shell/ui/Key';
import { Pill } from '~/shell/ui/Pill';
import { RotationDial, rotationLevelText, rotationMax } from '~/speech/song/bar/RotationDial';
import { BedIcon, DislikeIcon, LikeIcon } from '~/speech/song/songIcons';
import { type AboutItem, type VoteTarget, voteTargetOf } from './aboutItem';

/** The votes on a target, and the functions that change them one at a time. Each resolves to whether it succeeded. */
function useVotes(target: VoteTarget, onError: (failure?: unknown) => void) {
  const player = usePlayer();
  const action = useAction();
  const { uri, title, start, key } = target;
  // Learnt votes win field by field. With `liked: false` on the item and `{ liked: true }` learnt
  // under this key, the result is liked, while a rotation known only to the item stays.
  const votes: Votes = { ...target.votes, ...usePlayerState((state) => state.votes.get(key)) };

  // The path that all votes share: clear the old error, take the state as it is now, send, then
  // record the result. `fields` goes both to the server and to `votesAfter`, so the two work from
  // the same request.
  const send = (name: string, fields: ActionFields) =>
    action.run(
      name,
      async () => {
        onError();
        // The dial takes all its steps with the function of one render. Each counts from the one before.
        const { data: before, votes: given } = player.state.get();
        const last = { ...target.votes, ...given.get(key) };
        // The failure is reported and then rejected again. Without the second rejection the code
        // below would go on as if the vote had succeeded, and `action.run` would not learn of the
        // failure.
        const answer = await player.send(name, fields).catch((failure) => {
          onError(failure);
          return Promise.reject(failure);
        });
        // When `votesAfter` yields nothing, an empty set of votes is passed on, so no field is
        // claimed to have changed.
        player.learnVotes(key, votesAfter(name, fields, last, answer) ?? {}, before);
        // The answer may not list the votes, yet a dislike has ended the like.
        if (name === 'dislike') player.forgetLike(key, before);
      },
      title,
    );
  return {
    votes,
    busy: action.busy,
    // Without the song, the server votes on what plays, which may be another one by now.
    like: () => send(votes.liked ? 'unlike' : 'like', { uri, title, start }),
    // Like and dislike are toggles: the name sent depends on the merged votes, so a second press
    // takes the vote back.
    dislike: () => send(votes.disliked ? 'undislike' : 'dislike', { uri, title, start }),
    // No `start` is sent, because the key for this is drawn only when the target has none. Taking
    // the suggestion back uses the same name with `off: true`, not a separate action as for likes.
    suggestBed: () => send('bed', votes.bed_suggested ? { uri, off: true } : { uri }),
    // `step` is relative: the two keys send -1 or 1, not the level to reach.
    rotate: (step: number) => send('rotation', { uri, step, title, start }),
  };
}

interface RotationProps {
  level: number;
  onStep: (step: number) => Promise<boolean>;
}

/**
 * The level runs from `-rotationMax` to `rotationMax`, and the key that would step past an end is
 * disabled there. The keys and the dial share `onStep`, so their steps take the same path.
 */
function Rotation({ level, onStep }: RotationProps) {
  const t = useTranslate();
  return (
    <div className="about-rotation">
      <span>
        {t('media.rotation')}
        <small aria-live="polite" data-testid="media-rotation-level">
          {rotationLevelText(t, level)}
        </small>
      </span>
      <Key look="icon" aria-label={t('media.rotationLess')} disabled={level <= -rotationMax} onClick={() => onStep(-1)}>
        <Minus size="1em" aria-hidden />
      </Key>
      <RotationDial level={level} testId="media-rotation-dial" onStep={onStep} />
      <Key look="icon" aria-label={t('media.rotationMore')} disabled={level >= rotationMax} onClick={() => onStep(1)}>
        <Plus size="1em" aria-hidden />
      </Key>
    </div>
  );
}

interface VoteKeysProps {
  item: AboutItem;
  /** Called with nothing when a vote starts, and with the failure when it fails. */
  onError: (failure?: unknown) => void;
  /** Further keys of the same row. */
  children: ReactNode;
}

function TargetKeys({ target, onError, children }: Omit<VoteKeysProps, 'item'> & { target: VoteTarget }) {
  const t = useTranslate();
  const { votes, busy, like, dislike, suggestBed, rotate } = useVotes(target, onError);
  // An undefined `liked` or `disliked` means that the vote is not on offer and hides its key,
  // while false draws it unpressed. So these two get no default, unlike the bed suggestion and the
  // rotation.
  const { liked, disliked, bed_suggested: isBacking = false, rotation = 0 } = votes;
  return (
    <WaitingContext value={busy}>
      <fieldset className="about-keys" aria-label={t('media.aboutKeys')} data-testid="media-about-keys">
        {liked !== undefined && (
          <Pill on={liked} aria-label={t(liked ? 'media.unlike' : 'media.like')} onClick={like}>
            <LikeIcon on={liked} /> {t('media.like')}
          </Pill>
        )}
        {disliked !== undefined && (
          <Pill on={disliked} aria-label={t(disliked ? 'media.undislike' : 'media.aboutDislike')} onClick={dislike}>
            <DislikeIcon /> {t('media.aboutDislike')}
          </Pill>
        )}
        {disliked !== undefined && target.start === undefined && (
          <Pill on={isBacking} aria-label={t(isBacking ? 'media.aboutBedOn' : 'media.aboutBed')} onClick={suggestBed}>
            <BedIcon /> {t('media.capBacking')}
          </Pill>
        )}
        {children}
        {disliked !== undefined && <Rotation level={rotation} onStep={rotate} />}
      </fieldset>
    </WaitingContext>
  );
}

/** The votes on a song; nothing for an item that takes none. */
export function VoteKeys({ item, onError, children }: VoteKeysProps) {
  const t = useTranslate();
  const [wholeMix, setWholeMix] = useState(false);
  const target = voteTargetOf(item, wholeMix);
  // Without a target the whole row goes, including the keys passed as children.
  if (!target) return null;
  // The switch needs the votes on the mix as well as the song's start. For a song playing at 312
  // seconds, off votes on that start; on drops the start and lays `item.whole` over the song's
  // votes.
  const playsInMix = item.playing && item.whole && item.start !== undefined;
  return (
    <>
      <TargetKeys target={target} onError={onError}>
        {playsInMix && (
          <Pill on={wholeMix} title={t('media.aboutWholeMixHint')} onClick={() => setWholeMix(!wholeMix)}>
            <Layers aria-hidden /> {t('media.aboutWholeMix')}
          </Pill>
        )}
        {children}
      </TargetKeys>
      {wholeMix && <p className="hint">{t('media.aboutWholeMixHint')}</p>}
    </>
  );
}
