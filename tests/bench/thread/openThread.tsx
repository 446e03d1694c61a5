/*
 * Mounts the real thread page and lets the caller play its server. The page's request for a stream
 * is caught in openStream, which keeps the page's onEvent; tell and snapshot then pass events to
 * it, and rows counts the messages drawn. openThread returns once that request has come, since
 * events sent earlier would be dropped.
 */
import { createRoot } from 'react-dom/client';
import { MemoryRouter } from 'react-router';
import { ThreadPage } from '~/conversation/page/ThreadPage';
import type { ServerMessage } from '~/core/model/messageTypes';
import type { ThreadStreamEvent } from '~/core/net/events';
import { threadDeps } from '~/core/thread/ThreadConnection';
import { InOrgListenProvider, InSpeechProvider } from '~/speech/store/SpeechProvider';
import { frame, phone, until } from '../figures';

let opened = 0;

/** The thread page as users see it, its stream in the hands of the bench. */
export async function openThread() {
  opened += 1;
  // A new name for every opening keeps a thread apart from those opened before it.
  const session = `bench-${opened}`;
  let send: ((event: ThreadStreamEvent) => void) | undefined;
  threadDeps.openStream = (_session, { onEvent }, signal) => {
    send = onEvent;
    // Stays pending, like an open connection, until the page aborts it.
    return new Promise((done) => signal.addEventListener('abort', () => done()));
  };
  const place = phone();
  const root = createRoot(place);
  root.render(
    <MemoryRouter initialEntries={[`/t/${session}`]}>
      <InSpeechProvider value>
        <InOrgListenProvider value>
          <ThreadPage session={session} />
        </InOrgListenProvider>
      </InSpeechProvider>
    </MemoryRouter>,
  );
  await until(() => send !== undefined);
  await frame();
  return {
    place,
    rows: () => place.querySelectorAll('.msg').length,
    tell: (type: string, data: unknown) => send?.({ type, data }),
    snapshot: (messages: ServerMessage[]) =>
      send?.({ type: 'snapshot', data: { messages, older: false, state: 'working', live: true } }),
    close() {
      root.unmount();
      place.remove();
    },
  };
}
