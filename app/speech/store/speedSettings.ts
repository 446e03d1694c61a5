import { fetchSpeedReset } from '~/core/api/speech/speechSettings';
import { speechState } from '~/core/speech/speechState';
import { sharedSetting } from './sharedSetting';

/** How the reading speed behaves from one reply to the next, on each server. */
export const speedSettings = sharedSetting(fetchSpeedReset);

/** The chosen step of the speed keys, on the server whose speech is followed; 0 while there is none. */
export const speedStepSize = () => speedSettings.get(speechState.get().now?.server ?? '')?.step ?? 0;
