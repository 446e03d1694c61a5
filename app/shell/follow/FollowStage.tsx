/*
 * Takes in records of what this device should follow or stage, and turns them into page changes,
 * short notes and a dark cover. Each record goes through the follower, whose stores say what is
 * followed and staged; its answer is carried out by `act`. Those stores in turn decide whether the
 * next records come from a stream or from a slower poll. A press by the user ends the following,
 * except on stage.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { FollowState } from '~/core/api/devices/stage';
import { useFollowEnabled, useStageEnabled } from '~/core/net/features/featureHooks';
import { useCurrentPairingKey, useDemoMode } from '~/core/pairing/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { useTimedState } from '~/lib/useTimedState';
import { NoticeFrame } from '~/shell/notices/NoticeFrame';
import { DarkCover } from './DarkCover';
import { createFollower } from './follower';
import { pollFollow, sendStopFollowing, streamFollow } from './followRecords';
import { holdsStage } from './stageState';
import { useStage } from './useStage';
import { useViewReport } from './useViewReport';
import './follow.css';

const noteMs = 6_000;
const pollMs = 20_000;
const stagePollMs = 5_000;

/** Mirrors the view of another of the user's devices, and reports this device's own view. */
function FollowingDevice({ active }: { active: boolean }) {
  const t = useTranslate();
  const navigate = useNavigate();
  const { pathname: path, search: query } = useLocation();
  const [follower] = useState(createFollower);
  const followed = useStore(follower.followed);
  const record = useStore(follower.stage);
  const [note, showToast] = useTimedState<string>(noteMs);
  const following = followed !== null;

  const act = ({ started, move }: ReturnType<typeof follower.apply>) => {
    if (started !== undefined) showToast(t('follow.started', { name: started }));
    // A move without a title clears the state, so that the new page doesn't get an empty one.
    if (move) void navigate(move.to, { state: move.title ? { title: move.title } : null });
  };
  const { onStage, isDark, stop } = useStage(record, {
    following,
    showToast,
    onEnded: () => act(follower.applyAgain({ path, query })),
  });
  // The hook comes before `active`, because the other way round it would be skipped on some
  // renders.
  useViewReport(path, query, useFollowEnabled() && active, following || onStage);

  // Reads the present address and stage state at each record, so that a change of page doesn't
  // restart the stream.
  const take = useEffectEvent((next: FollowState) => act(follower.apply(next, { path, query }, onStage)));
  // A poll brings the first record. Once that is followed or holds the stage, the effect below
  // swaps the poll for a stream, and swaps back when neither is so.
  const streams = following || holdsStage(record);
  const everyMs = useStageEnabled() ? stagePollMs : pollMs;
  useEffect(() => {
    if (!active) return;
    return streams ? streamFollow((next) => take(next)) : pollFollow((next) => take(next), everyMs);
  }, [active, streams, everyMs]);

  const takeBack = useEffectEvent(({ isTrusted }: Event) => {
    if (!isTrusted) return;
    showToast(t('follow.stopped', { name: followed?.name }));
    follower.release();
    sendStopFollowing();
  });
  const endsByPress = following && !onStage;
  useEffect(() => {
    if (!endsByPress) return;
    const over = new AbortController();
    const onPress = (event: Event) => takeBack(event);
    for (const press of ['keydown', 'pointerdown']) {
      // Listens on the window while capturing, so a handler in the page that stops the event can't
      // hide the press.
      window.addEventListener(press, onPress, { capture: true, signal: over.signal });
    }
    return () => over.abort();
  }, [endsByPress]);

  return (
    <>
      {isDark && <DarkCover onPress={stop} />}
      <NoticeFrame shown={note !== undefined} givesWay>
        {note !== undefined && (
          <div className="notice-toast follow-notice" data-testid="follow-notice">
            {note}
          </div>
        )}
      </NoticeFrame>
    </>
  );
}

/** Follow and stage mode. Each server has its own. */
export function FollowStage() {
  const { pathname } = useLocation();
  const server = useCurrentPairingKey();
  const demo = useDemoMode();
  const active = server !== '' && !demo && !['/pairing', '/welcome'].includes(pathname);
  // Another server's key mounts everything anew, with a fresh follower and no note left over.
  return <FollowingDevice key={server} active={active} />;
}
