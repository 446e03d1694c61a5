/*
 * Makes this device follow the view of another one, or show the stage, as the server's records
 * say. Records arrive by polling while nothing is mirrored or staged, and by a stream otherwise.
 * Each goes through the mirror, whose result becomes a notice and a navigation. A real key or
 * pointer press ends the mirroring, except on the stage. All of this state belongs to one server
 * and starts afresh when the server changes.
 */
import { useEffect, useEffectEvent, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import type { FollowState } from '~/core/api/devices/stage';
import { useFeature } from '~/core/net/features/featureHooks';
import { useCurrentPairingKey, useDemoMode } from '~/core/servers/pairingHooks';
import { useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { useStore } from '~/lib/store';
import { swallowNextClick } from '~/shell/gestures/swallowClick';
import { NoticeFrame, noticesEdge } from '~/shell/notices/NoticeFrame';
import { createMirror } from './mirror';
import { pollRecords, sendStopMirroring, streamRecords } from './mirrorRecords';
import { holdsStage, useStage } from './useStage';
import { useViewReport } from './viewOfPath';
import './mirror.css';

/** Keeps the screen black until something plays. Any press or key only dismisses it. */
function DarkCover({ onPress }: { onPress: () => void }) {
  const t = useTranslate();
  // Lets the listener below stay registered for the life of the cover and still call the newest
  // `onPress`.
  const press = useEffectEvent(onPress);
  useEffect(() => {
    const onKey = (event: KeyboardEvent) => {
      // Escape is left to the back stack, which also closes the cover.
      if (!event.isTrusted || event.key === 'Escape') return;
      event.preventDefault();
      // Together with the capture phase this keeps the key from the page and from window listeners
      // added later, so it does nothing but dismiss the cover.
      event.stopImmediatePropagation();
      press();
    };
    window.addEventListener('keydown', onKey, true);
    return () => window.removeEventListener('keydown', onKey, true);
  }, []);
  return (
    <div
      className="stage-dark"
      data-testid="stage-dark"
      data-never-inert
      role="img"
      aria-label={t('stage.dark')}
      onPointerDown={(event) => {
        event.preventDefault();
        event.stopPropagation();
        // The cover may be gone before the press is released, and the click must not reach what
        // was under it.
        swallowNextClick();
        onPress();
      }}
    />
  );
}

const noteMs = 6_000;
const pollMs = 20_000;
const stagePollMs = 5_000;

/** Mirrors the view of another of the user's devices, and reports this device's own view. */
function MirroringDevice({ active }: { active: boolean }) {
  const t = useTranslate();
  const navigate = useNavigate();
  const { pathname: path, search: query } = useLocation();
  const [mirror] = useState(createMirror);
  const mirrored = useStore(mirror.device);
  const record = useStore(mirror.stage);
  const [note, showToast] = useTimedState<string>(noteMs);
  const mirroring = mirrored !== null;

  // `started` is set only when a different device begins to lead, so a notice does not appear for
  // each record. Without `move`, this device is already in the right place or has been sent there
  // before.
  const act = ({ started, move }: ReturnType<typeof mirror.apply>) => {
    if (started !== undefined) showToast(t('follow.started', { name: started }));
    if (move) void navigate(move.to, { state: move.title ? { title: move.title } : null });
  };
  const edge = useStore(noticesEdge);
  const { onStage, isDark, stop } = useStage(record, {
    mirroring,
    showToast,
    // The mirror holds back navigation during the stage, so the last record is applied once more
    // when it ends.
    onEnded: () => act(mirror.applyAgain({ path, query })),
  });
  useViewReport(path, query, useFeature('follow') && active, mirroring || onStage);

  // Reads the current address and stage at the time a record arrives. As effect dependencies they
  // would reopen the stream at every navigation.
  const take = useEffectEvent((next: FollowState) => act(mirror.apply(next, { path, query }, onStage)));
  // The first record that names a device switches from polling to the stream, and the release
  // switches back. Polls come every 5 s with the stage feature and every 20 s without it.
  const streams = mirroring || holdsStage(record);
  const everyMs = useFeature('stage') ? stagePollMs : pollMs;
  useEffect(() => {
    if (!active) return;
    return streams ? streamRecords((next) => take(next)) : pollRecords((next) => take(next), everyMs);
  }, [active, streams, everyMs]);

  const takeBack = useEffectEvent(({ isTrusted }: Event) => {
    if (!isTrusted) return;
    showToast(t('follow.stopped', { name: mirrored?.name }));
    mirror.release();
    // The poll that resumes after the release waits for this request. Without it, the server could
    // still name the old device and the mirroring would start again.
    sendStopMirroring();
  });
  const endsByPress = mirroring && !onStage;
  useEffect(() => {
    if (!endsByPress) return;
    const over = new AbortController();
    const onPress = (event: Event) => takeBack(event);
    // The press is only observed, neither prevented nor stopped, so it also does its usual work on
    // the page.
    for (const press of ['keydown', 'pointerdown']) {
      window.addEventListener(press, onPress, { capture: true, signal: over.signal });
    }
    return () => over.abort();
  }, [endsByPress]);

  return (
    <>
      {isDark && <DarkCover onPress={stop} />}
      {/* The notices are at the other edge. */}
      <NoticeFrame shown={note !== undefined} edge={edge === 'top' ? 'bottom' : 'top'}>
        {note !== undefined && (
          <div className="notice-toast mirror-notice" data-testid="follow-notice">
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
  // The key remounts the component for another server, which drops the old mirror, its notice and
  // its open stream or poll.
  return <MirroringDevice key={server} active={active} />;
}
