import { hasNoAnswer } from '~/core/model/apiError';
import type { Load } from '~/lib/async/useLoad';
import { LoadState } from './LoadState';

/** Why parts of a page are missing that the server did not answer for, with one Retry. A refusal stays silent. */
export function Unanswered({ loads }: { loads: (Pick<Load<unknown>, 'error' | 'reload'> & { loading?: boolean })[] }) {
  const failed = loads.filter(hasNoAnswer);
  if (!failed[0]) return null;
  const reload = () => {
    for (const load of failed) load.reload();
  };
  return (
    <LoadState
      of={{ data: undefined, loading: failed.some(({ loading }) => loading === true), error: failed[0].error, reload }}
    />
  );
}
