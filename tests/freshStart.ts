import { afterAll, vi } from 'vitest';

// The test files share a process. Each begins with fresh modules, and its timers and globals end with it.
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

afterAll(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  for (const timer of timers) clearTimeout(timer);
  Object.assign(globalThis, clock);
  for (const name of Object.keys(globalThis)) if (!globals.includes(name)) Reflect.deleteProperty(globalThis, name);
});
