import { useEffect, useState } from 'react';
import { turnScreenOff } from '~/core/native/screen';
import { type SensorSwitches, setPowerBlack, setSensorBlack } from '~/core/native/surfaces/blackScreen';
import { stayBlack } from './delay';

type PowerState = NonNullable<Awaited<ReturnType<typeof setPowerBlack>>>;
type SensorState = NonNullable<Awaited<ReturnType<typeof setSensorBlack>>>;
export type SensorSwitch = keyof SensorSwitches;

/** These turn the screen black; the others only act while it is. */
const turnBlack: SensorSwitch[] = ['near', 'flat', 'face', 'tilt'];

/** Going black once has the shell ask for what it still needs to do so by itself. */
const askToGoBlack = () => void turnScreenOff(stayBlack);

/** What turns the screen black beside the key, as the phone has it now, and how to change it. */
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
