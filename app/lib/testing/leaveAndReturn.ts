import { vi } from 'vitest';

/** The user goes to another app, and comes back to this page. */
export function leaveAndReturn(meanwhile = () => {}): void {
  const tell = () => document.dispatchEvent(new Event('visibilitychange'));
  const state = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  tell();
  meanwhile();
  state.mockRestore();
  tell();
}
