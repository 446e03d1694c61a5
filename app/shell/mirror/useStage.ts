import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { leaveStage, type StageRecord } from '~/core/api/devices/stage';
import { holdScreenOn } from '~/core/native/screen';
import { useTranslate } from '~/i18n/runtime';
import { enterFullScreen, unfoldBars } from '~/shell/bars/bars';
import { historyIndex } from '~/shell/nav/back/goBack';
import { useBackClose } from '~/shell/overlay/backStack';

/** The server's stage record, and whether the user has left the stage since. */
interface HeldStage {
  record: StageRecord | null;
  left: boolean;
}

/** Applies a new record. A stage that the user has left stays closed until there is something new to show. */
export function withRecord(held: HeldStage, record: StageRecord | null): HeldStage {
  const before = held.record;
  if (record === before) return held;
  const begins = record?.mode === 'auto' ? record.live && !before?.live : record?.at !== before?.at;
  return { record, left: held.left && !begins && record?.mode === before?.mode };
}

/** What takes the screen: what plays now, a dark cover until something does, or nothing. */
export function stageOf({ record, left }: HeldStage): 'stage' | 'dark' | 'none' {
  if (left || !record) return 'none';
  if (record.mode === 'on') return 'stage';
  if (record.mode !== 'auto') return 'none';
  return record.live ? 'stage' : 'dark';
}

/** Whether the server may start the stage at any moment. */
export const holdsStage = (record: StageRecord | null) => record !== null && !['', 'off'].includes(record.mode);

interface StageDeps {
  /** This device also mirrors another. */
  mirroring: boolean;
  showToast: (text: string) => void;
  /** Called when the stage ends while mirroring, to return to the mirrored view. */
  onEnded: () => void;
}

const stagePath = '/media';
const controls = `a, button, input, select, textarea, label,
  [role="button"], [role="slider"], [role="menuitem"], [role="radio"], [role="dialog"]`;

/** Shows the player full screen while the server asks for it, until the user leaves. */
export function useStage(record: StageRecord | null, { mirroring, showToast, onEnded }: StageDeps) {
  const t = useTranslate();
  const navigate = useNavigate();
  const { pathname, search } = useLocation();
  const [held, setHeld] = useState<HeldStage>({ record: null, left: false });
  const stage = withRecord(held, record);
  if (stage !== held) setHeld(stage);
  const shown = stageOf(stage);

  const before = useRef(shown);
  /** The location and history index to return to. */
  const returnTo = useRef<{ place: string; index: number }>(undefined);
  const arrived = useRef(false);

  const stop = () => {
    setHeld((now) => ({ ...now, left: true }));
    if (record?.mode !== 'on') return;
    showToast(t('stage.stopped'));
    // If the server did not accept it, the stage stays on.
    leaveStage().catch(() => setHeld((now) => (now.record?.at === record.at ? { ...now, left: false } : now)));
  };
  const stopNow = useEffectEvent(stop);

  const enter = useEffectEvent(() => {
    returnTo.current ??= { place: pathname + search, index: historyIndex() };
    void navigate(stagePath, { state: { tab: 'now' }, replace: pathname === stagePath });
    if (record?.mode === 'on' && record.by_name) showToast(t('stage.started', { name: record.by_name }));
  });
  const leave = useEffectEvent(() => {
    const back = returnTo.current;
    returnTo.current = undefined;
    unfoldBars();
    if (mirroring) return onEnded();
    if (!back || pathname !== stagePath || back.place === pathname + search) return;
    // Only the stage has added to the history since.
    if (historyIndex() === back.index + 1) void navigate(-1);
    else void navigate(back.place, { replace: true });
  });
  useEffect(() => {
    if (shown === before.current) return;
    before.current = shown;
    if (shown === 'stage') enter();
    if (shown === 'none') leave();
  }, [shown]);

  useEffect(() => {
    const isThere = pathname === stagePath;
    if (shown === 'stage' && isThere) enterFullScreen();
    if (shown === 'stage' && !isThere && arrived.current) {
      // The user has navigated away.
      returnTo.current = undefined;
      stopNow();
    }
    arrived.current = shown === 'stage' && isThere;
  }, [shown, pathname]);

  const onStage = shown !== 'none';
  useBackClose(onStage, stop);
  useEffect(() => {
    if (!onStage) return;
    holdScreenOn(true);
    return () => holdScreenOn(false);
  }, [onStage]);

  useEffect(() => {
    if (shown !== 'stage') return;
    const onPress = ({ isTrusted, target }: PointerEvent) => {
      if (isTrusted && !(target instanceof Element && target.closest(controls))) stopNow();
    };
    window.addEventListener('pointerdown', onPress, true);
    return () => window.removeEventListener('pointerdown', onPress, true);
  }, [shown]);

  return { onStage, isDark: shown === 'dark', stop };
}
