import { afterAll, afterEach, vi } from 'vitest';

// Since version 24, Node has a navigator. Through its locks, a test would take the pages of earlier tests for open ones.
Reflect.deleteProperty(globalThis, 'navigator');

// The test files share a process. Each begins with fresh modules, and its globals end with it, as timers do with their test.
const globals = Object.keys(globalThis);
const clock = { setTimeout, setInterval };
const timers: NodeJS.Timeout[] = [];

const recorded = (start: typeof setTimeout | typeof setInterval) =>
  new Proxy(start, {
    apply(...call) {
      const timer = Reflect.apply(...call);
      timers.push(timer);
      return timer;
    },
  });

Object.assign(globalThis, { setTimeout: recorded(setTimeout), setInterval: recorded(setInterval) });
vi.resetModules();
await import('~/i18n/testing/texts');

afterEach(() => {
  vi.useRealTimers();
  for (const timer of timers.splice(0)) clearTimeout(timer);
});

afterAll(() => {
  vi.unstubAllGlobals();
  Object.assign(globalThis, clock);
  for (const name of Object.keys(globalThis)) if (!globals.includes(name)) Reflect.deleteProperty(globalThis, name);
});
