import * as v from 'valibot';
import { own } from '~/lib/data/records';
import { validEntries } from '~/lib/data/schema';
import { localDay } from '~/lib/localDay';
import { createStore, storedStore } from '~/lib/store';

/** The local date on which each bridge's sign-in banner was last dismissed. */
export const dismissedBanners = storedStore('mivora.bridges.dismissed', validEntries(v.string()), {});

const todayKey = () => localDay(new Date());

export const isDismissedToday = (bridge: string, dismissed = dismissedBanners.get()) =>
  own(dismissed, bridge) === todayKey();

/** Hides a bridge's banner until the date changes. */
export function dismissForToday(bridge: string): void {
  const today = todayKey();
  const others = Object.entries(dismissedBanners.get()).filter(([, day]) => day === today);
  dismissedBanners.set({ ...Object.fromEntries(others), [bridge]: today });
}

const signedInNote = createStore('');

/** Leaves the name of a bridge for the list that the user returns to after signing in. */
export const setSignedInNote = (name: string) => signedInNote.set(name);

/** Returns that name once, and the empty text afterwards. */
export function takeSignedInNote(): string {
  const name = signedInNote.get();
  signedInNote.set('');
  return name;
}
