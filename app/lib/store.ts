import { useSyncExternalStore } from 'react';
import * as v from 'valibot';
import { readStored, readTab, writeStored, writeTab } from './storage';

/** A value that can be read and subscribed to. */
export interface ReadableStore<T> {
  get(): T;
  /** Returns an unsubscribe function. */
  subscribe(listener: () => void): () => void;
}

/** A shared value that any module can read, change and subscribe to. */
export interface Store<T> extends ReadableStore<T> {
  /** Takes the next value or an updater function. Setting the same value again notifies nobody. */
  set(next: T | ((now: T) => T)): void;
}

export const isUpdate = <T>(next: T | ((now: T) => T)): next is (now: T) => T => typeof next === 'function';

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

/** Something that happens. Only those who listen at that moment hear of it. */
export function createEvent<T = void>() {
  const listeners = new Set<(value: T) => void>();
  return {
    emit(value: T): void {
      for (const listener of [...listeners]) listener(value);
    },
    /** Returns an unsubscribe function. */
    on(listener: (value: T) => void): () => void {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/**
 * A value computed from other stores. It is recomputed on the first read after one of them changed, and subscribes to
 * them only while it has subscribers itself. Without `compute` it is an opaque token that changes whenever they do.
 */
export function derivedStore(sources: ReadableStore<unknown>[]): ReadableStore<object>;
export function derivedStore<T>(sources: ReadableStore<unknown>[], compute: () => T): ReadableStore<T>;
export function derivedStore(sources: ReadableStore<unknown>[], compute = (): unknown => ({})): ReadableStore<unknown> {
  let last: { inputs: unknown[]; value: unknown } | undefined;
  return {
    get() {
      // This runs thousands of times in a frame, so it creates nothing.
      let at = 0;
      while (last && at < sources.length && Object.is(last.inputs[at], sources[at]?.get())) at += 1;
      if (!last || at < sources.length) last = { inputs: sources.map((source) => source.get()), value: compute() };
      return last.value;
    },
    subscribe(listener) {
      const stops = sources.map((source) => source.subscribe(() => listener()));
      return () => {
        for (const stop of stops) stop();
      };
    },
  };
}

/** Resolves as soon as a store holds such a value. */
export const storeHolds = <T>(store: ReadableStore<T>, test: (value: T) => boolean) =>
  new Promise<void>((resolve) => {
    const check = () => {
      if (!test(store.get())) return;
      unsubscribe();
      resolve();
    };
    const unsubscribe = store.subscribe(check);
    check();
  });

type Reader = (...args: never[]) => unknown;

/**
 * Wraps functions that read stores, for use in components. The wrappers get a new identity whenever one of the stores
 * changes, so the React compiler recomputes whatever a component derived from them.
 */
export const liveReaders = <R extends Record<string, Reader>>(readers: R, ...sources: ReadableStore<unknown>[]) =>
  derivedStore(sources, () => {
    const entries = Object.entries(readers).map(([name, read]) => [name, (...args: never[]) => read(...args)]);
    return Object.fromEntries(entries) as R;
  });

/**
 * Reads a store in a component, which re-renders when the picked value changes. `pick` must return a stable reference:
 * select a field, don't build a new object.
 */
export function useStore<T>(store: ReadableStore<T>): T;
export function useStore<T, P>(store: ReadableStore<T>, pick: (value: T) => P): P;
export function useStore<T>(store: ReadableStore<T>, pick: (value: T) => unknown = (value) => value): unknown {
  const read = () => pick(store.get());
  return useSyncExternalStore(store.subscribe, read, read);
}

/** Converts a value to and from its stored text. An empty text means that the key is absent. */
export interface StoredCodec<T> {
  read(text: string): unknown;
  write(value: T): string;
}

const jsonCodec: StoredCodec<unknown> = { read: JSON.parse, write: JSON.stringify };
export const textCodec: StoredCodec<string> = { read: (text) => text, write: (text) => text };
const flagCodec: StoredCodec<boolean> = {
  read: (text) => ({ 1: true, 0: false })[text],
  write: (on) => (on ? '1' : '0'),
};

/** Parses a stored text; returns the fallback if it is empty or invalid. */
export function parseStored<T>(text: string, schema: v.GenericSchema<unknown, T>, fallback: T, codec = jsonCodec): T {
  if (!text) return fallback;
  try {
    const parsed = v.safeParse(schema, codec.read(text));
    return parsed.success ? parsed.output : fallback;
  } catch {
    return fallback;
  }
}

/**
 * A store persisted under a storage key. The fallback is stored by removing the key, and unchanged writes are skipped.
 * Storage is read on first use; from then on the store follows what other tabs write, unless it is a `windowStore`.
 */
export function storedStore<T>(
  key: string,
  schema: v.GenericSchema<unknown, T>,
  fallback: T,
  codec: StoredCodec<T> = jsonCodec,
  perWindow = false,
): Store<T> {
  const store = createStore(fallback);
  /** What storage holds; undefined until first use. */
  let text: string | undefined;

  function read(): void {
    text = (perWindow && readTab(key)) || readStored(key);
    store.set(parseStored(text, schema, fallback, codec));
  }

  const keepOwn = () => writeTab(key, codec.write(store.get()));

  function opened(): Store<T> {
    if (text === undefined) {
      read();
      globalThis.addEventListener?.('storage', (event) => {
        if (event.key !== key && event.key !== null) return;
        // Only an event from another tab has a storage area; the app's own tell of changes that hold everywhere.
        if (perWindow && event.storageArea) keepOwn();
        else read();
      });
    }
    return store;
  }

  return {
    get: () => opened().get(),
    subscribe: (listener) => opened().subscribe(listener),
    set(next) {
      // Another tab may have written a moment ago, and an update must build on that.
      if (!perWindow && text !== undefined && readStored(key) !== text) read();
      opened().set(next);
      if (perWindow) keepOwn();
      const written = codec.write(store.get());
      const stored = written === codec.write(fallback) ? '' : written;
      if (stored === text) return;
      text = stored;
      writeStored(key, stored);
    },
  };
}

/**
 * A store of which each window keeps its own value, also over a reload. A new window begins with the one that any window
 * stored last.
 */
export const windowStore = <T>(
  key: string,
  schema: v.GenericSchema<unknown, T>,
  fallback: T,
  codec: StoredCodec<T> = jsonCodec,
) => storedStore(key, schema, fallback, codec, true);

/** One stored JSON value per key, under `prefix + key`. Each is read from storage on first use. */
export function storedByKey<T>(prefix: string, schema: v.GenericSchema<unknown, T>, fallback: T) {
  const initial = new Map<string, T>();
  const changes = createStore<ReadonlyMap<string, T>>(new Map());

  function get(key: string): T {
    if (!initial.has(key)) initial.set(key, parseStored(readStored(prefix + key), schema, fallback));
    return (changes.get().has(key) ? changes.get() : initial).get(key) as T;
  }

  function set(key: string, value: T): void {
    const text = JSON.stringify(value);
    if (text === JSON.stringify(get(key))) return;
    writeStored(prefix + key, text);
    changes.set((all) => new Map(all).set(key, value));
  }

  return { get, set, changes: derivedStore([changes]) };
}

/** Removes stored texts, of the device and of the tab. Open stores follow, as they do when another tab removes them. */
export function removeStored(keys: readonly string[]): void {
  for (const key of keys) {
    const oldValue = readStored(key);
    writeStored(key, '');
    writeTab(key, '');
    globalThis.dispatchEvent?.(new StorageEvent('storage', { key, oldValue, newValue: null }));
  }
}

/** A persisted boolean, stored as "1" or "0". */
export const storedFlag = (key: string, usual = false) => storedStore(key, v.boolean(), usual, flagCodec);

/** A text that survives a reload of this tab, such as the words in a search box. */
export function tabText(key: string): Store<string> {
  const store = createStore(readTab(key));
  globalThis.addEventListener?.('storage', (event) => event.key === key && store.set(readTab(key)));
  return {
    ...store,
    set(next) {
      store.set(next);
      writeTab(key, store.get());
    },
  };
}
