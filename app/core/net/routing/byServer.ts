import { useState } from 'react';
import { type Pairing, pairingStore } from '~/core/servers/pairingStore';
import { addressOfKey, lastingKey, pairingAt, storedPairings } from '~/core/servers/pairings';
import { baseKeyOf, isDemoMode } from '~/core/servers/serverBase';
import { own } from '~/lib/data/records';
import { isUpdate, type Store, useStore } from '~/lib/store';
import { knownMove } from './moved';

/** This device's pairing with a server, which may have moved since its address was written down. */
export const pairingWith = (server: string): Pairing | undefined =>
  isDemoMode() ? undefined : pairingAt(knownMove(server) ?? server);

/**
 * The key of all that is kept by server, here and as a React key: the same for every address that the server has had,
 * has and will have.
 */
export function serverKeyAt(base: string): string {
  const pairing = pairingWith(base);
  return pairing ? lastingKey(pairing) : baseKeyOf(knownMove(base) ?? base);
}

/** Whether two addresses lead to one server, which may have moved since either was written down. */
export const isSameServer = (one: string, other: string) =>
  baseKeyOf(one) === baseKeyOf(other) || serverKeyAt(one) === serverKeyAt(other);

/** Remembers the server at an address. Returns a lookup of where it is reached, also once another one lives there. */
export function holdServer(server: string): () => string {
  const key = serverKeyAt(server);
  return () => (serverKeyAt(server) === key ? server : addressOfKey(key));
}

/** The address of the server that a component was first rendered for, whichever server lives there by now. */
export function useHeldServer(server: string): string {
  const [find] = useState(() => holdServer(server));
  return useStore(pairingStore, find);
}

/**
 * The address of the server that a page's own address names by its key (`serverKeyAt`), because another one may live at
 * its address by the time the page is loaded again. Links from elsewhere name an address.
 */
export const linkedServer = (name: string | null): string =>
  name && storedPairings().some((pairing) => lastingKey(pairing) === name) ? addressOfKey(name) : (name ?? '');

/** Returns a test for the addresses of a server, which is quick enough for thousands of rows. */
export function serverTest(base: string | undefined): (other: string | undefined) => boolean {
  const known = new Map<string | undefined, boolean>([[base, true]]);
  return (other) => {
    const isSame = known.get(other) ?? Boolean(base && other && isSameServer(base, other));
    known.set(other, isSame);
    return isSame;
  };
}

/** One value for each server, which stays with it when it moves. Treat the values as immutable. */
export interface ByServer<T> {
  get(server: string): T;
  set(server: string, next: T | ((now: T) => T)): void;
  forget(server: string): void;
  /** The value for components. React's compiler knows a hook by such a name. */
  useValue(server: string): T;
}

/** Keeps a value for each server in a store, which may outlive the page. The initial value is kept as absence. */
export function byServer<T>(store: Store<Readonly<Record<string, T>>>, initial: T): ByServer<T> {
  const get = (server: string) => own(store.get(), serverKeyAt(server)) ?? initial;
  const set = (server: string, next: T | ((now: T) => T)) => {
    const value = isUpdate(next) ? next(get(server)) : next;
    if (Object.is(value, get(server))) return;
    const key = serverKeyAt(server);
    store.set(({ [key]: _, ...others }) => (Object.is(value, initial) ? others : { ...others, [key]: value }));
  };
  return {
    get,
    set,
    forget: (server) => set(server, initial),
    useValue: (server) => useStore(store, () => get(server)),
  };
}
