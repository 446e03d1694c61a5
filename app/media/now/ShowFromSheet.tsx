/*
 * Lets the user choose the device that this one follows, through a button, a live row and a sheet.
 * The follow state is loaded while the features are on and decides the live row and the chosen
 * option; the list of devices is wanted only while the sheet is open. Following and stopping share
 * one action, so either makes the controls wait and either can leave the error that is shown.
 */
import { MonitorDown } from 'lucide-react';
import { useState } from 'react';
import { setFollowedPhones } from '~/core/api/devices/devices';
import { fetchFollowState, stopFollowing } from '~/core/api/devices/stage';
import { errorText, statusOf } from '~/core/model/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { usePageServer } from '~/core/net/pageServer';
import { serverKeyAt } from '~/core/net/routing/byServer';
import { useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { useLoad } from '~/lib/async/useLoad';
import type { Id } from '~/lib/data/fields';
import { Option } from '~/media/ui/choices';
import { Note } from '~/shell/ui/Note';
import { DeviceSheet, LiveRow, useStageScreens } from './DeviceSheet';

/** Makes this device show whatever another one shows, and says which one it follows. */
export function ShowFromSheet() {
  const t = useTranslate();
  // Read on a line of its own because `useFeature` is a hook: written behind the `&&`, it would be
  // skipped whenever the first feature is off, and the order of hooks would change between
  // renders.
  const hasStage = useFeature('stage');
  const enabled = useFeature('follow') && hasStage;
  const [open, setOpen] = useState(false);
  const server = usePageServer();
  // A null key stands for nothing to load, so no follow state is requested while the feature is
  // off.
  const followed = useLoad(enabled ? serverKeyAt(server) : null, (signal) => fetchFollowState(signal, server));
  const { self, screens, error, again } = useStageScreens(enabled && open, server);
  const action = useAction();
  if (!enabled) return null;

  const { phone, name } = followed.data ?? {};
  const showFailure = (failure: unknown) => action.setError(t('stage.fromFailed', { error: errorText(failure) }));
  // Takes the whole new list of followed ids: a tap on device 'a' sends ['a'], and a tap on it
  // once it is followed sends []. Nothing happens until `self`, the id of this device, is known.
  const follow = (ids: Id[]) =>
    self &&
    action.run('follow', () =>
      setFollowedPhones(self, ids, { server }).then(
        () => {
          // The sheet closes after a device was chosen but stays open after one was dropped, so
          // that another can be picked.
          followed.reload();
          if (ids.length) setOpen(false);
        },
        (failure) => {
          // A 403 gets its own text, and other failures show the error's text. The device list is
          // asked for again in both cases.
          if (statusOf(failure) === 403) action.setError(t('stage.fromNotEnrolled'));
          else showFailure(failure);
          again();
        },
      ),
    );
  // The answer to stopping is itself a follow state and replaces the loaded one directly, so no
  // reload is needed here.
  const stop = () => action.run('stop', () => stopFollowing(server).then(followed.setData, showFailure));

  return (
    <>
      <button
        type="button"
        className="pill"
        title={t('stage.showFrom')}
        data-testid="show-from"
        onClick={() => setOpen(true)}
      >
        <MonitorDown size="1.1em" aria-hidden /> {t('stage.showFrom')}
      </button>
      {name && (
        <LiveRow
          text={t('stage.showingFrom', { name })}
          stopLabel={t('stage.stopFrom', { name })}
          waits={action.busy}
          testId="show-from-live"
          onStop={stop}
        />
      )}
      {!open && action.error && <Note failed>{action.error.message}</Note>}
      {open && (
        <DeviceSheet
          title={t('stage.fromSheetTitle')}
          hint={t('stage.fromHint')}
          empty={t('stage.fromNone')}
          screens={screens}
          error={action.error ?? error}
          listTestId="show-from-devices"
          onClose={() => setOpen(false)}
        >
          {({ id, name: label }) => (
            <Option
              key={id}
              label={label}
              hint={id === phone ? t('stage.tapToStop') : ''}
              chosen={id === phone}
              waits={action.busy}
              onClick={() => follow(id === phone ? [] : [id])}
            />
          )}
        </DeviceSheet>
      )}
    </>
  );
}
