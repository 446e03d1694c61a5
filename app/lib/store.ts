import { useSyncExternalStore } from 'react';
import * as v from 'valibot';
import { readStored, writeStored } from './storage';

/** A value that any part of the page can read, change and follow. */
export interface Store<T> {
  get(): T;
  /** Takes the next value or a function of the present one. The same value again tells nobody. */
  set(next: T | ((now: T) => T)): void;
  subscribe(listener: () => void): () => void;
}

const isUpdate = <T>(next: T | ((now: T) => T)): next is (now: T) => T => typeof next === 'function';

export function createStore<T>(initial: T): Store<T> {
  let value = initial;
  const listeners = new Set<() => void>();
  return {
    get: () => value,
    set(next) {
      const changed = isUpdate(next) ? next(value) : next;
      if (Object.is(changed, value)) return;
      value = changed;
      for (const listener of [...listeners]) listener();
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}

/**
 * Reads a store in a component, and draws it again when what it picked changes. `pick` must give the same object for
 * the same value: pick a field, don't build one.
 */
export function useStore<T>(store: Store<T>): T;
export function useStore<T, P>(store: Store<T>, pick: (value: T) => P): P;
export function useStore<T>(store: Store<T>, pick: (value: T) => unknown = (value) => value): unknown {
  const read = () => pick(store.get());
  return useSyncExternalStore(store.subscribe, read, read);
}

/** How a value is written as text. An empty text means that the key is absent. */
export interface StoredForm<T> {
  read(text: string): unknown;
  write(value: T): string;
}

const jsonForm: StoredForm<unknown> = { read: JSON.parse, write: JSON.stringify };
export const textForm: StoredForm<string> = { read: (text) => text, write: (text) => text };
const flagForm: StoredForm<boolean> = {
  read: (text) => ({ 1: true, 0: false })[text],
  write: (on) => (on ? '1' : '0'),
};

/** The stored text as a value, or the fallback when there is none or it makes no sense. */
export function parseStored<T>(text: string, schema: v.GenericSchema<unknown, T>, fallback: T, form = jsonForm): T {
  if (!text) return fallback;
  try {
    const parsed = v.safeParse(schema, form.read(text));
    return parsed.success ? parsed.output : fallback;
  } catch {
    return fallback;
  }
}

/**
 * A store that the device remembers under a key. The fallback is stored as absence. Other tabs are followed, and
 * nothing is written when the text stays the same.
 */
export function storedStore<T>(
  key: string,
  schema: v.GenericSchema<unknown, T>,
  fallback: T,
  form: StoredForm<T> = jsonForm,
): Store<T> {
  const absent = form.write(fallback);
  let text = readStored(key);
  const parse = () => parseStored(text, schema, fallback, form);
  const store = createStore(parse());

  const follow = (event: StorageEvent) => {
    if (event.key !== key && event.key !== null) return;
    text = readStored(key);
    store.set(parse());
  };
  globalThis.addEventListener?.('storage', follow as EventListener);

  return {
    ...store,
    set(next) {
      store.set(next);
      const written = form.write(store.get());
      const stored = written === absent ? '' : written;
      if (stored === text) return;
      text = stored;
      writeStored(key, stored);
    },
  };
}

/** A switch that the device remembers as "1" or "0". */
export const storedFlag = (key: string, usual = false) => storedStore(key, v.boolean(), usual, flagForm);
