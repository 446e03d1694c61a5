import * as v from 'valibot';
import { field } from '~/lib/data/fields';
import { listen } from './bridge';

const launches = new Set<number>();

/** Records that the launch at this time was eyes-free: the user is not looking at the screen. */
export const markEyesFreeLaunch = (at: number) => void launches.add(at);
export const isEyesFreeLaunch = (at: number | undefined) => at !== undefined && launches.has(at);

const pressedAt = field('at', v.fallback(v.number(), Date.now));

/** The hands-free key of the shell, with the time it was pressed. */
export const onHandsFreeKey = (listener: (at: number) => void) => listen('Screen', 'handsFree', pressedAt, listener);
