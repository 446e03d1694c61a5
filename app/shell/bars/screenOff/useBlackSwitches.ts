import { useEffect, useState } from 'react';
import { turnScreenOff } from '~/core/native/screen';
import { type SensorSwitches, setPowerBlack, setSensorBlack } from '~/core/native/surfaces/blackScreen';
import { stayBlack } from './delay';

type PowerState = NonNullable<Awaited<ReturnType<typeof setPowerBlack>>>;
type SensorState = NonNullable<Awaited<ReturnType<typeof setSensorBlack>>>;
export type SensorSwitch = keyof SensorSwitches;

/** These turn the screen black; the others only act while it is. */
const turnBlack: SensorSwitch[] = ['near', 'flat', 'face', 'tilt'];

/** Going black once makes the phone ask for the permissions that automatic triggers need. */
const askToGoBlack = () => void turnScreenOff(stayBlack);

/** The phone's automatic black-screen triggers (power key, sensors), and functions to toggle them. */
export function useBlackSwitches() {
  const [power, setPower] = useState<PowerState | null>(null);
  const [sensors, setSensors] = useState<SensorState | null>(null);
  useEffect(() => {
    let gone = false;
    setPowerBlack().then((state) => gone || setPower(state));
    setSensorBlack().then((state) => gone || setSensors(state));
    return () => {
      gone = true;
    };
  }, []);

  const switchPower = async () => {
    if (!power) return;
    const on = !power.on;
    setPower({ ...power, on });
    const answer = await setPowerBlack(on);
    if (!answer) return;
    setPower(answer);
    if (answer.on && !answer.allowed) askToGoBlack();
  };
  const switchSensor = async (name: SensorSwitch) => {
    if (!sensors) return;
    const on = !sensors[name];
    setSensors({ ...sensors, [name]: on });
    const answer = await setSensorBlack({ [name]: on });
    if (!answer) return;
    setSensors(answer);
    if (on && !answer.allowed && turnBlack.includes(name)) askToGoBlack();
  };
  return { power, sensors, switchPower, switchSensor };
}
