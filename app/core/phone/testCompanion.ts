import type { PhoneBridges } from './companion/bridges';

type Answer = unknown | ((request: never) => unknown);

/** The state reported by an up-to-date companion. */
export const ready = { installed: true, granted: true, version: 7, installedAt: 5 };

/**
 * Fakes the companion, mostly returning JSON strings like the real one. Results can be changed at any time; a method
 * without a result counts as unsupported.
 */
export function playCompanion(answers: Record<string, Answer>) {
  const calls: [method: string, request: unknown][] = [];
  const listeners = new Set<(event: unknown) => void>();
  const plain = ['state', 'ask', 'media'];
  const played = new Proxy({} as PhoneBridges, {
    get(_, method: string) {
      if (method === 'addListener') {
        return async (_event: string, listener: (event: unknown) => void) => {
          listeners.add(listener);
          return { remove: async () => listeners.delete(listener) };
        };
      }
      if (!(method in answers)) return undefined;
      return async (request?: never) => {
        calls.push([method, request]);
        const answer = answers[method];
        const told = typeof answer === 'function' ? await answer(request) : answer;
        return plain.includes(method) ? told : { json: JSON.stringify(told ?? {}) };
      };
    },
  });
  Object.assign(globalThis, { __fakePhoneBridges: played });
  return {
    answers,
    calls,
    listening: () => listeners.size,
    /** The calls of one method since the last check. */
    took(method: string): unknown[] {
      const found = calls.filter(([name]) => name === method).map(([, request]) => request);
      calls.splice(0, calls.length, ...calls.filter(([name]) => name !== method));
      return found;
    },
    fire(kind: string, event: object) {
      for (const listener of [...listeners]) listener({ kind, json: JSON.stringify(event) });
    },
  };
}
