import { useState } from 'react';
import { fetchPairRequest, fetchPairRequests, type PairRequest } from '~/core/api/devices/pairRequests';
import { statusOf } from '~/core/model/apiError';
import { useTranslate } from '~/i18n/runtime';
import { usePoller } from '~/lib/async/poller';
import { useAction } from '~/lib/async/useAction';
import type { RelayFound } from '~/shell/pairing/relay/relay';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';
import { PairApprove } from './PairApprove';
import { PairTvPanel } from './PairTvPanel';
import { findByCode, isNotOffered, relayErrorText } from './pairCodes';
import { FindCodeForm } from './pairFields';

const pollMs = 5_000;

/** What became of a request that the server has stopped listing. It counts as waiting until that is known. */
const readAgain = (request: PairRequest, options: { server: string; signal: AbortSignal }): Promise<PairRequest> =>
  fetchPairRequest({ id: request.id }, options).then(
    (answer) => answer.request ?? { ...request, status: 'gone' },
    (error) => (statusOf(error) === 404 ? { ...request, status: 'gone' } : request),
  );

/**
 * The requests to join a server: undefined before the first answer, null where they are not offered. Each stays where it
 * first appeared, also when it is over.
 */
function usePairRequests(server: string) {
  const [requests, setRequests] = useState<readonly PairRequest[] | null>();
  /** A map keeps the place of a key whose value changes. */
  const add = (added: PairRequest[]) =>
    setRequests((known) => [...new Map([...(known ?? []), ...added].map((one) => [one.id, one])).values()]);

  const read = async (signal: AbortSignal) => {
    try {
      const { requests: listed } = await fetchPairRequests({ server, signal });
      const isListed = ({ id }: PairRequest) => listed.some((one) => one.id === id);
      const unlisted = requests?.filter((one) => one.status === 'pending' && !isListed(one)) ?? [];
      const over = await Promise.all(unlisted.map((one) => readAgain(one, { server, signal })));
      if (!signal.aborted) add([...over, ...listed]);
    } catch (error) {
      if (isNotOffered(error)) setRequests(null);
    }
  };
  usePoller(read, () => pollMs, { enabled: requests !== null, whileHidden: true });
  return { requests, add };
}

interface PairRequestsPanelProps {
  server: string;
  onAnswered: () => void;
}

function Requests({ server, onAnswered }: PairRequestsPanelProps) {
  const t = useTranslate();
  const { requests, add } = usePairRequests(server);
  const search = useAction({ quiet: true });
  const [tv, setTv] = useState<{ asking: RelayFound; open: AbortController }>();
  if (tv) {
    const { asking, open } = tv;
    const close = () => {
      open.abort();
      setTv(undefined);
    };
    return (
      <PairTvPanel pageServer={server} asking={asking} closed={open.signal} onClose={close} onAllowed={onAnswered} />
    );
  }
  if (requests === null) return null;

  const find = (code: string) =>
    search.run('find', async () => {
      const found = await findByCode(code, server);
      if ('pub' in found) setTv({ asking: found, open: new AbortController() });
      else add([found]);
    });
  return (
    <Section title={t('pairAsk.waitingTitle')} className="pair-requests" testId="pair-requests">
      {requests?.length === 0 && <p className="hint">{t('pairAsk.noneWaiting')}</p>}
      {requests?.map((request) => (
        <PairApprove key={request.id} request={request} server={server} onDone={onAnswered} />
      ))}
      <FindCodeForm busy={search.busy} onFind={find} />
      {search.error && <Note failed>{relayErrorText(t, search.error, 'find')}</Note>}
    </Section>
  );
}

/** The devices that ask to join a server, and a box to find one by its code. */
export const PairRequestsPanel = (props: PairRequestsPanelProps) => <Requests key={props.server} {...props} />;
