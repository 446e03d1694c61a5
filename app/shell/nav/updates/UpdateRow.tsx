/*
 * Follows the phone's update status and shows an offered build as one button, which starts the
 * installation and then tells how it goes. The text draws on two sources: the record that the
 * phone reports, and what the row remembers of the last press, namely that it is starting, lacks
 * permission or was refused. A press resets that memory, and a change of the reported state to
 * downloading, installing or failed ends the starting phase.
 */
import { useEffect, useState } from 'react';
import { errorText } from '~/core/model/apiError';
import { type AppUpdateStatus, followAppUpdate, installUpdate, type UpdateRecord } from '~/core/native/shell/appUpdate';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useTimedState } from '~/lib/clock';
import { Button } from '~/shell/ui/Button';
import { ProgressBar } from '~/shell/ui/feedback/ProgressBar';
import { offerVersionText } from './versionText';
import './updates.css';

/** The update status of the app and its companion; null in a browser. */
export function useAppUpdate(): AppUpdateStatus | null {
  const [status, setStatus] = useState<AppUpdateStatus | null>(null);
  // What followAppUpdate returns becomes the effect's cleanup, which runs on unmount.
  useEffect(() => followAppUpdate(setStatus), []);
  return status;
}

const startingMs = 20_000;

/** Whether an update was requested and the phone has not yet confirmed its start. */
function useUpdateStarting(state: string) {
  const [on = false, hold] = useTimedState<true>(startingMs);
  const [before, setBefore] = useState(state);
  // Set during render, so that React renders again before the old text is painted. Only a change
  // counts: on a retry after a failure the state is still "failed", and that must not end the new
  // start.
  if (state !== before) {
    setBefore(state);
    if (['downloading', 'installing', 'failed'].includes(state)) hold();
  }
  return { on, start: () => hold(true), stop: () => hold() };
}

/** A download's label and its progress (0 to 1), if known. */
const UpdateProgress = ({ words, progress }: { words: string; progress?: number }) => (
  <>
    <span>
      {words}
      {progress !== undefined && (
        <span className="nav-update-pct" data-testid="nav-update-pct">
          {` ${Math.round(progress * 100)}%`}
        </span>
      )}
    </span>
    <ProgressBar percent={progress === undefined ? undefined : progress * 100} />
  </>
);

/**
 * Keyed by the name that installUpdate takes; apart from testId, the values are translation keys.
 */
const apps = {
  mivora: {
    testId: 'nav-update',
    offered: 'nav.update',
    downloading: 'nav.updateDownloading',
    installing: 'nav.updateInstalling',
    failed: 'nav.updateFailed',
  },
  bridges: {
    testId: 'nav-update-bridges',
    offered: 'nav.bridgesUpdate',
    downloading: 'nav.bridgesDownloading',
    installing: 'nav.bridgesInstalling',
    failed: 'nav.bridgesFailed',
  },
} as const;

/** Why an update failed; a server that refuses this device is named as such. */
const reasonText = (note: string, t: Translate) =>
  /\bHTTP 40[13]\b|\bnot paired\b/i.test(note) ? t('nav.updateNotPaired') : note;

interface UpdateRowProps {
  app: keyof typeof apps;
  record: UpdateRecord & { mismatch?: boolean };
}

/** Offers a newer build of the app or of its companion, starts its installation and follows it. */
export function UpdateRow({ app, record }: UpdateRowProps) {
  const t = useTranslate();
  const { state, offer, progress, note, mismatch } = record;
  const starting = useUpdateStarting(state);
  const [needsPermission, setNeedsPermission] = useState(false);
  /** Why the phone did not begin. */
  const [refusal, setRefusal] = useState<string>();
  // Stays below the hooks, which must run in the same order on every render.
  if (!offer) return null;

  const { testId, ...texts } = apps[app];
  const version = offerVersionText(offer, t);
  const underWay = state === 'downloading' || state === 'installing';

  const install = async () => {
    setNeedsPermission(false);
    setRefusal(undefined);
    starting.start();
    try {
      // On success the start stays pending until the reported state changes. A false result means
      // that permission is missing; both that and an error end the start below.
      if (await installUpdate(app)) return;
      setNeedsPermission(true);
    } catch (error) {
      setRefusal(errorText(error));
    }
    starting.stop();
  };

  const words = () => {
    // The first match wins, so the order ranks the messages; a download or installation that the
    // phone reports goes before a start that is still held.
    if (starting.on && !underWay) return t('nav.updateStarting', { version });
    if (state === 'downloading') {
      return <UpdateProgress words={t(texts.downloading, { version })} progress={progress} />;
    }
    if (state === 'installing') return t(texts.installing, { version });
    // Newer than how the last update ended.
    if (needsPermission) return t('nav.updateAllow');
    if (mismatch) return t('nav.bridgesMismatch');
    const why = refusal ?? (state === 'failed' ? note : undefined);
    // An empty reason still counts as a failure, but then only the first text shows.
    if (why !== undefined) {
      return (
        <>
          {t(texts.failed, { version })}
          {why && (
            <span className="nav-update-why" data-testid={`${testId}-why`}>
              {reasonText(why, t)}
            </span>
          )}
        </>
      );
    }
    return t(texts.offered, { version });
  };

  return (
    <Button
      className={app === 'bridges' ? 'nav-update nav-update-bridges' : 'nav-update'}
      data-testid={testId}
      waits={starting.on || underWay}
      onClick={install}
    >
      {words()}
    </Button>
  );
}
