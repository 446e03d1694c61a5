import { useEffect, useState } from 'react';
import { fetchPairRequest, fetchPairRequests, type PairRequest } from '~/core/api/devices/pairRequests';
import { statusOf } from '~/core/net/apiError';
import { useTranslate } from '~/i18n/runtime';
import { startPoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { FindCodeForm } from './FindCodeForm';
import { PairApprove } from './PairApprove';

const pollMs = 5_000;

/** The server has no pair requests, or none for this device to answer. */
const isNotOffered = (error: unknown) => [403, 404, 405].includes(statusOf(error) ?? 0);

/** The waiting requests: undefined before the first answer, null where they are not offered. */
function usePendingRequests(at: string) {
  const [requests, setRequests] = useState<PairRequest[] | null>();
  useEffect(() => {
    const poll = (signal: AbortSignal): Promise<void> =>
      fetchPairRequests({ at, signal }).then(
        (answer) => setRequests(answer.requests),
        (error) => {
          if (!isNotOffered(error)) return;
          poller.stop();
          setRequests(null);
        },
      );
    const poller = startPoller(poll, () => pollMs, { whileHidden: true });
    return poller.stop;
  }, [at]);
  return requests;
}

const without = (requests: PairRequest[], others: PairRequest[]) =>
  requests.filter(({ id }) => !others.some((other) => other.id === id));

/** The devices that ask to join a server, and a box to find one by its code. */
export function PairRequestsPanel({ at, onAnswered }: { at: string; onAnswered: () => void }) {
  const t = useTranslate();
  const pending = usePendingRequests(at);
  const search = useAction();
  const [found, setFound] = useState<PairRequest>();
  // What the user has answered stays in view with its outcome after the server has stopped listing it.
  const [tried, setTried] = useState<PairRequest[]>([]);
  const [doneIds, setDoneIds] = useState<string[]>([]);
  if (pending === null) return null;

  const listed = found ? [found, ...without(pending ?? [], [found])] : (pending ?? []);
  const waiting = listed.filter(({ id }) => !doneIds.includes(id));
  const shown = [...waiting, ...without(tried, waiting)];

  const find = (code: string) =>
    search.run('find', async () => {
      setFound(undefined);
      const { request } = await fetchPairRequest({ code }, { at });
      if (request) setFound(request);
      else search.setError(t('pairAsk.noSuchCode'));
    });
  const finish = (id: string) => {
    setDoneIds((ids) => [...ids, id]);
    onAnswered();
  };

  return (
    <Section title={t('pairAsk.waitingTitle')} className="pair-requests" testId="pair-requests">
      {pending && shown.length === 0 && <p className="hint">{t('pairAsk.noneWaiting')}</p>}
      {shown.map((request) => (
        <PairApprove
          key={request.id}
          request={request}
          at={at}
          onAnswer={() => setTried((all) => [...without(all, [request]), request])}
          onDone={() => finish(request.id)}
        />
      ))}
      <FindCodeForm busy={search.busy} onFind={find} />
      {search.error && (
        <Note failed>{statusOf(search.error) === 404 ? t('pairAsk.noSuchCode') : search.error.message}</Note>
      )}
    </Section>
  );
}
