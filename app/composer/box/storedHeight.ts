import * as v from 'valibot';
import { storedStore } from '~/lib/store';

/** A height in px that the user has chosen, or null for automatic. */
export type ChosenHeight = number | null;

/** Keeps a chosen height on the device, as plain digits. */
export const storedHeight = (key: string) =>
  storedStore<ChosenHeight>(key, v.pipe(v.number(), v.finite(), v.gtValue(0)), null, {
    read: Number,
    write: (height) => (height === null ? '' : String(height)),
  });
