/*
 * Lists what Android must allow for the server to keep running, with a key to each setting that is
 * still missing. The server status and the setup state load separately, and keepRunningNeeds
 * combines them into what to show. Both are read again when the user returns, and setup events
 * update the second in between. Where an applied fix has lost its battery exemption, the panel
 * reapplies it by itself, once per mount.
 */
import { CircleCheck, TriangleAlert } from 'lucide-react';
import { type ReactNode, useEffect, useEffectEvent, useRef } from 'react';
import { termuxBootListing } from '~/core/buildSettings';
import { deviceServerStatus, openDeviceServerPage } from '~/core/native/deviceServer';
import { type AdbSetupState, adbSetupState, onAdbSetupState, reapplyAdbSetup } from '~/core/native/shell/adbSetup';
import { WebLink } from '~/devices/WebLink';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { useOnReturn } from '~/lib/dom/useOnReturn';
import { Key } from '~/shell/ui/Key';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { AdbSetupPanel } from './AdbSetupPanel';
import { adbNotificationTexts, keepRunningNeeds } from './localServer';

/** One thing that Android must allow. Its children, the way to allow it, show only while it does not. */
const Requirement = ({ met = false, text, children }: { met?: boolean; text: string; children: ReactNode }) => (
  <ListRow className="server-requirement" data-met={met} icon={met ? <CircleCheck /> : <TriangleAlert />} label={text}>
    {!met && children}
  </ListRow>
);

/** Checks what Android needs to leave the server running. Shows only where Termux is installed. */
export function KeepRunningPanel() {
  const t = useTranslate();
  const server = useLoad('status', deviceServerStatus);
  const adb = useLoad('adb', adbSetupState);
  const status = server.data;
  // Stays undefined until the status is there. The setup state may come later, as keepRunningNeeds
  // takes a missing one for idle and not applied.
  const needs = status && keepRunningNeeds(status, adb.data);

  // The keys below lead out to settings and listings, so either answer may have changed by the
  // time the user is back.
  useOnReturn(() => {
    server.reload();
    adb.reload();
  });
  // An effect event sees the `adb` and `server` of the latest render, though the subscription
  // below is made only once. A finished setup may have changed the status, which is therefore read
  // anew.
  const takeState = useEffectEvent((state: AdbSetupState) => {
    adb.setData(state);
    if (state.stage === 'done') server.reload();
  });
  useEffect(() => onAdbSetupState((state) => takeState(state)), []);

  // A ref, since setting it needs no new render.
  const hasReapplied = useRef(false);
  // While the status is being read again, as after a setup that just finished, the old one says nothing.
  const reapplies = needs?.reapplies && !server.loading;
  // With no exemption, `applied` true and stage 'idle', this starts a setup. `reapplies` is false
  // during 'running', but turns true again if 'done' leaves the exemption missing; without the
  // ref, the setup would then start over and over.
  useEffect(() => {
    if (!reapplies || hasReapplied.current) return;
    hasReapplied.current = true;
    void reapplyAdbSetup(adbNotificationTexts());
  }, [reapplies]);

  // Must stay below the hooks, which React needs to run in the same order in each render.
  if (!status?.termux || !needs) return null;
  const { batteryExempt, boot } = status;
  return (
    <>
      <Section title={t('device.keepTitle')} testId="keep-running">
        <List>
          <Requirement met={batteryExempt} text={t(batteryExempt ? 'device.batteryOk' : 'device.batteryNo')}>
            <Key onClick={() => openDeviceServerPage('battery')}>{t('device.batteryOpen')}</Key>
          </Requirement>
          <Requirement met={boot} text={t(boot ? 'device.bootOk' : 'device.bootNo')}>
            <WebLink url={termuxBootListing} className="key">
              {t('device.bootGet')}
            </WebLink>
          </Requirement>
          {needs.childLimit !== false && (
            <Requirement text={t(needs.childLimit ? 'device.limitOn' : 'device.limitUnknown')}>
              <Key onClick={() => openDeviceServerPage('developer')}>{t('device.limitOpen')}</Key>
            </Requirement>
          )}
        </List>
      </Section>
      {needs.offersFix && <AdbSetupPanel state={adb.data} />}
    </>
  );
}
