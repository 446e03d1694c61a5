/*
 * Turns the stage of other devices on and off, from live rows below the button or from a sheet
 * that lists the devices. Both are drawn from one list of screens, and both call `show`, which
 * changes that list at once, sends the request and then writes the server's answer over the guess.
 * If the request fails, the list is asked for again.
 */
import { Tv } from 'lucide-react';
import { useState } from 'react';
import { type StageScreen, setDeviceStage } from '~/core/api/devices/stage';
import { errorText } from '~/core/model/apiError';
import { useFeature } from '~/core/net/features/featureHooks';
import { usePageServer } from '~/core/net/pageServer';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useAction } from '~/lib/async/useAction';
import { dotted } from '~/lib/text';
import { Option } from '~/media/ui/choices';
import { Note } from '~/shell/ui/Note';
import { DeviceSheet, LiveRow, useStageScreens } from './DeviceSheet';

/**
 * Gives the hint below a device's name. An 'auto' stage has a text for live and one for not live,
 * 'on' names who started it when that is known, and other values give an empty hint. Only 'on'
 * adds the words about stopping, since a tap on an 'auto' device turns it on.
 */
function stateText(t: Translate, { stage, stage_live, by_name }: StageScreen): string {
  if (stage === 'auto') return t(stage_live ? 'stage.stateAutoLive' : 'stage.stateAuto');
  if (stage !== 'on') return '';
  return dotted(by_name ? t('stage.stateOnBy', { name: by_name }) : t('stage.stateOn'), t('stage.tapToStop'));
}

/** Puts Now playing on another device's screen, and says where it is shown. */
export function ShowOnSheet() {
  const t = useTranslate();
  const enabled = useFeature('stage');
  const server = usePageServer();
  // Enabled with the sheet closed as well, because the live rows below the button need the list.
  const { screens, error, patch, again } = useStageScreens(enabled, server);
  const action = useAction();
  const [open, setOpen] = useState(false);
  if (!enabled) return null;

  const show = ({ id, auto }: StageScreen, on: boolean) =>
    action.run(String(id), () => {
      // A device with `auto` set falls back to 'auto' when it is stopped, not to 'off'. Stopping
      // it therefore patches its row to 'auto' and not live, while the request itself still says
      // 'off'.
      const stopped = auto ? 'auto' : 'off';
      patch(id, { stage: on ? 'on' : stopped, stage_live: on });
      return setDeviceStage(id, on ? 'on' : 'off', { server }).then(
        ({ stage }) => {
          // The first patch could not know who holds the stage, so `by` and `by_name` are filled
          // in here. An answer without a stage leaves the guess standing.
          if (stage) patch(id, { stage: stage.mode, stage_live: stage.live, by: stage.by, by_name: stage.by_name });
          if (on) setOpen(false);
        },
        (failure) => {
          action.setError(t('stage.failed', { error: errorText(failure) }));
          again();
        },
      );
    });
  const openSheet = () => {
    setOpen(true);
    // No refresh while a change is on its way: a list requested now could still hold the state
    // from before it and undo the patched row.
    if (!action.busy) again();
  };

  return (
    <>
      <button type="button" className="pill" title={t('stage.showOn')} data-testid="show-on" onClick={openSheet}>
        <Tv size="1.1em" aria-hidden /> {t('stage.showOn')}
      </button>
      {screens
        ?.filter(({ stage }) => stage === 'on')
        .map((screen) => (
          <LiveRow
            key={screen.id}
            text={t('stage.showing', { name: screen.name })}
            stopLabel={t('stage.stopOn', { name: screen.name })}
            waits={action.busy}
            testId="show-on-live"
            onStop={() => show(screen, false)}
          />
        ))}
      {!open && action.error && <Note failed>{action.error.message}</Note>}
      {open && (
        <DeviceSheet
          title={t('stage.sheetTitle')}
          hint={t('stage.sheetHint')}
          empty={t('stage.none')}
          screens={screens}
          error={action.error ?? error}
          listTestId="show-on-screens"
          onClose={() => setOpen(false)}
        >
          {(screen) => (
            <Option
              key={screen.id}
              label={screen.name}
              hint={stateText(t, screen)}
              chosen={screen.stage === 'on'}
              waits={action.busy}
              onClick={() => show(screen, screen.stage !== 'on')}
            />
          )}
        </DeviceSheet>
      )}
    </>
  );
}
