/*
 * Draws ThreadPage with a fake event stream, so that the test itself plays the server. The page
 * has to open the stream first; then a snapshot is sent, and later events go through the returned
 * emit to the same listener.
 */
import { MemoryRouter } from 'react-router';
import { expect, onTestFinished, vi } from 'vitest';
import type { ThreadStreamEvent } from '~/core/net/events';
import { threadDeps } from '~/core/thread/ThreadConnection';
import { render } from '~/shell/ui/render';
import { InOrgListenProvider, InSpeechProvider } from '~/speech/store/SpeechProvider';
import { ThreadPage } from './ThreadPage';

let opened = 0;

/** Renders the page of a new thread for a browser test. `emit` plays the thread's event stream. */
export async function showThreadPage(snapshot: object) {
  opened += 1;
  // A new session for each call, so that nothing kept under one page's session is found by the
  // next.
  const session = `test-${Date.now()}-${opened}`;
  let onEvent: ((event: ThreadStreamEvent) => void) | undefined;
  const stream = vi.spyOn(threadDeps, 'openStream').mockImplementation((_session, listeners, signal) => {
    onEvent = listeners.onEvent;
    // Stays pending until the signal aborts, as a connection that is still open would.
    return new Promise((done) => signal.addEventListener('abort', () => done()));
  });
  onTestFinished(() => stream.mockRestore());
  await render(
    <MemoryRouter initialEntries={[`/t/${session}`]}>
      <InSpeechProvider value>
        <InOrgListenProvider value>
          <ThreadPage session={session} />
        </InOrgListenProvider>
      </InSpeechProvider>
    </MemoryRouter>,
  );
  // Before the page has opened the stream, emit has no listener and would silently drop the
  // snapshot.
  await expect.poll(() => onEvent).toBeDefined();
  const emit = (type: string, data: unknown) => onEvent?.({ type, data });
  emit('snapshot', { messages: [], older: false, state: 'waiting', live: true, ...snapshot });
  return { session, emit };
}

/** A message with one text, as a server sends it. */
export const textMessage = (id: string, role: 'user' | 'assistant', text: string) => ({
  id,
  role,
  at: Date.now() / 1000,
  parts: [{ type: 'text', text }],
});
