/*
 * Shows the options of the black screen in a popover: when the screen really goes off, whose
 * questions are read aloud, and which phone triggers turn it black. Delay and reach come from
 * shared stores, while the trigger switches are asked from the phone when the menu mounts. A
 * chosen delay goes to the caller through onPick, whereas reach and switches take effect from
 * here. The power and sensor sections stay out until the phone has answered.
 */
import { type ReactNode, type RefObject, useEffect, useState } from 'react';
import { Link } from 'react-router';
import { openDisplaySettings, turnScreenOff } from '~/core/native/screen';
import { type SensorSwitches, setPowerBlack, setSensorBlack } from '~/core/native/surfaces/blackScreen';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { useStore } from '~/lib/store';
import { MenuCheck, MenuItem } from '~/shell/overlay/MenuItem';
import { PopoverMenu } from '~/shell/overlay/PopoverMenu';
import { type BlackReach, blackReach, reaches, setBlackReach } from './blackReport';
import { delays, delayWords, screenOffDelay, stayBlack } from './delay';

/**
 * Both types follow the native calls' answers without the empty case, which the state below holds
 * as null.
 */
type PowerState = NonNullable<Awaited<ReturnType<typeof setPowerBlack>>>;
type SensorState = NonNullable<Awaited<ReturnType<typeof setSensorBlack>>>;
type SensorSwitch = keyof SensorSwitches;

/** These turn the screen black; the others only act while it is. */
const turnBlack: SensorSwitch[] = ['near', 'flat', 'face', 'tilt'];

/** Going black once makes the phone ask for the permissions that automatic triggers need. */
const askToGoBlack = () => void turnScreenOff(stayBlack);

/** The phone's automatic black-screen triggers (power key, sensors), and functions to toggle them. */
function useBlackSwitches() {
  // Null until the phone answers, and it stays null if the answer is null; the menu then leaves
  // the section out.
  const [power, setPower] = useState<PowerState | null>(null);
  const [sensors, setSensors] = useState<SensorState | null>(null);
  // Called without an argument, both functions ask for no change, and their answers fill the
  // switches.
  useEffect(() => {
    setPowerBlack().then(setPower);
    setSensorBlack().then(setSensors);
  }, []);

  // Shows the new position at once, then replaces it with the phone's answer, which may differ.
  // Does nothing before the first answer, since there is no position to flip.
  const switchPower = async () => {
    if (!power) return;
    const on = !power.on;
    setPower({ ...power, on });
    const answer = await setPowerBlack(on);
    if (!answer) return;
    setPower(answer);
    // Checks the answer's `on`, not the requested one, so no permission is asked for when the
    // phone kept the trigger off.
    if (answer.on && !answer.allowed) askToGoBlack();
  };
  const switchSensor = async (name: SensorSwitch) => {
    if (!sensors) return;
    const on = !sensors[name];
    setSensors({ ...sensors, [name]: on });
    // Sends only the changed switch, such as { flat: true }; the answer then replaces the state of
    // all sensors.
    const answer = await setSensorBlack({ [name]: on });
    if (!answer) return;
    setSensors(answer);
    // Switching on 'flat' without permission blacks the screen once, but 'shake' doesn't, as it
    // isn't in turnBlack. Switching off never asks.
    if (on && !answer.allowed && turnBlack.includes(name)) askToGoBlack();
  };
  return { power, sensors, switchPower, switchSensor };
}

interface ScreenOffMenuProps {
  anchor: RefObject<HTMLElement | null>;
  onPick: (delay: number) => void;
  onClose: () => void;
}

/**
 * The Record type makes a new reach without a text a type error.
 */
const reachTexts: Record<BlackReach, TextKey> = {
  thread: 'screenOff.reachThread',
  pinned: 'screenOff.reachPinned',
  all: 'screenOff.reachAll',
};

interface Sensor {
  name: SensorSwitch;
  text: TextKey;
  /** Shown while it is on. */
  note?: TextKey;
  /**
   * Hardware that the row depends on. Without a proximity sensor the row is left out; without a
   * camera it stays, with a different note.
   */
  needs?: 'proximity' | 'camera';
}

/**
 * The same four names as in turnBlack, so switching one on may ask for permissions.
 */
const unseen: Sensor[] = [
  { name: 'near', text: 'screenOff.sensorNear', needs: 'proximity' },
  { name: 'flat', text: 'screenOff.sensorFlat' },
  { name: 'face', text: 'screenOff.sensorFace', note: 'screenOff.sensorFaceNote', needs: 'camera' },
  { name: 'tilt', text: 'screenOff.sensorTilt' },
];
/**
 * None of these is in turnBlack, so they can be switched on without blacking the screen.
 */
const inHand: Sensor[] = [
  { name: 'ear', text: 'screenOff.sensorEar', note: 'screenOff.sensorEarNote', needs: 'proximity' },
  { name: 'shush', text: 'screenOff.sensorShush' },
  { name: 'shake', text: 'screenOff.sensorShake' },
  { name: 'look', text: 'screenOff.sensorLook', note: 'screenOff.sensorLookNote', needs: 'camera' },
];

/**
 * The presentation role keeps the heading from counting as an item of the menu.
 */
const Head = ({ id, children }: { id: string; children: ReactNode }) => (
  <p className="menu-head" role="presentation" data-testid={id}>
    {children}
  </p>
);

/**
 * Holds no state of its own: the check mark and the word beside it both follow `on`, so they can't
 * disagree.
 */
function Switch({ id, text, on, onClick }: { id: string; text: TextKey; on: boolean; onClick: () => void }) {
  const t = useTranslate();
  return (
    <MenuCheck chosen={on} data-testid={id} onClick={onClick}>
      <span>{t(text)}</span> <span className="menu-state">{t(on ? 'screenOff.on' : 'screenOff.off')}</span>
    </MenuCheck>
  );
}

/** The black screen's options: its delay, what is read aloud, and what else triggers it. */
export function ScreenOffMenu({ anchor, onPick, onClose }: ScreenOffMenuProps) {
  const t = useTranslate();
  const reach = useStore(blackReach);
  // Marks the delay that equals it exactly; a stored value outside the list marks none.
  const chosen = useStore(screenOffDelay);
  const { power, sensors, switchPower, switchSensor } = useBlackSwitches();

  // Builds the row of one sensor, or nothing when its proximity sensor is missing.
  const sensorItem = ({ name, text, note, needs }: Sensor) => {
    if (!sensors || (needs === 'proximity' && !sensors.proximity)) return null;
    // With 'face' on and no camera, the missing-camera text replaces the usual note. The same text
    // serves 'look'. Either note shows only while the switch is on.
    const shownNote = needs === 'camera' && !sensors.camera ? 'screenOff.sensorFaceNoCamera' : note;
    return (
      <div key={name} role="presentation">
        <Switch id={`screen-off-sensor-${name}`} text={text} on={sensors[name]} onClick={() => switchSensor(name)} />
        {sensors[name] && shownNote && (
          <p className="hint" role="presentation">
            {t(shownNote)}
          </p>
        )}
      </div>
    );
  };

  return (
    <PopoverMenu anchor={anchor} label={t('screenOff.when')} className="screen-off-menu" onClose={onClose}>
      <Head id="screen-off-when-head">{t('screenOff.whenHead')}</Head>
      {delays.map((delay) => (
        <MenuItem
          key={delay}
          chosen={delay === chosen}
          data-testid={`screen-off-${delay}`}
          onClick={() => onPick(delay)}
        >
          {delay === stayBlack ? t('screenOff.stayBlack') : t(...delayWords(delay))}
        </MenuItem>
      ))}
      <p className="hint" role="presentation" data-testid="screen-off-note">
        {t('screenOff.setsPhone')}
      </p>

      <Head id="screen-off-reach-note">{t('screenOff.reach')}</Head>
      {reaches.map((one) => (
        <MenuItem
          key={one}
          chosen={one === reach}
          data-testid={`screen-off-reach-${one}`}
          onClick={() => setBlackReach(one)}
        >
          {t(reachTexts[one])}
        </MenuItem>
      ))}
      <p className="hint" role="presentation">
        {t('screenOff.reachNote')}
      </p>

      {power && (
        <>
          <Head id="screen-off-power-head">{t('screenOff.powerHead')}</Head>
          <Switch id="screen-off-power" text="screenOff.powerKey" on={power.on} onClick={switchPower} />
        </>
      )}
      {sensors && (
        <>
          <Head id="screen-off-sensors-head">{t('screenOff.sensorsHead')}</Head>
          {unseen.map(sensorItem)}
          <Head id="screen-off-hand-head">{t('screenOff.inHandHead')}</Head>
          {inHand.map(sensorItem)}
        </>
      )}

      <hr />
      <Link
        className="menu-item"
        role="menuitem"
        to="/settings/display#black-by-itself"
        data-testid="screen-off-app-settings"
        onClick={onClose}
      >
        {t('screenOff.appSettings')}
      </Link>
      <MenuItem
        data-testid="screen-off-settings"
        onClick={() => {
          // Closes the menu before the phone's settings open, so it isn't still up when the user
          // returns.
          onClose();
          openDisplaySettings();
        }}
      >
        {t('screenOff.phoneSettings')}
      </MenuItem>
    </PopoverMenu>
  );
}
