/*
 * Builds a `ThreadActions` on a page made of mocks and returns all three objects, so that a test
 * can act and then check which calls reached the page or the followed thread.
 */
import { vi } from 'vitest';
import type { LiveThread } from '~/core/thread/LiveThread';
import type { Participants, ThreadActionsPage } from './ThreadActions';

/** The actions of a thread that no page shows. Its modules are loaded anew, as `startCore` needs. */
export async function createTestActions(thread: LiveThread, who: Partial<Participants> = {}) {
  const { ThreadActions } = await import('./ThreadActions');
  const followed = {
    isOpen: () => true,
    isAwaited: () => true,
    leave: vi.fn(),
    dismiss: vi.fn(),
    tellIfLeft: vi.fn(),
    goTo: vi.fn(),
  };
  const page = {
    thread,
    box: { put: vi.fn(), insert: vi.fn(), attach: vi.fn(), detach: vi.fn() },
    showNote: vi.fn(),
    begin: () => ({ worked() {}, failed() {} }),
    continueHere: vi.fn(),
    goTo: vi.fn(),
    // Returns the same object on each call, so the mocks a test inspects are the ones the actions
    // called.
    follow: () => followed,
  } satisfies ThreadActionsPage;
  // `who` is spread last, so a test names only the participants that differ.
  return { page, followed, actions: new ThreadActions(page, { isRoom: false, hasAgent: true, agent: '', ...who }) };
}
