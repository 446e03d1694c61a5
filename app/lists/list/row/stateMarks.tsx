import { useServerNow } from '~/core/net/routing/serverClock';
import { useApprovalAskedAt, useBackgroundWork } from '~/core/sessions/reads/states';
import { formatAge } from '~/i18n/formatAge';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { knownState, stateLabels } from '~/sessions/chats/chatsFilters';
import { withBackgroundCount, withBackgroundText } from '~/sessions/stateTexts';

/** An agent thread's state as a shape and a colour. */
export const StateDot = ({ live, state }: { live: boolean; state?: string }) => (
  <span className={`dot ${live ? (knownState(state) ?? 'live') : 'shelved'}`} />
);

function AskedAge({ session }: { session: string }) {
  const t = useTranslate();
  const now = useServerNow(30, session);
  const askedAt = useApprovalAskedAt(session);
  return askedAt ? <span data-testid="row-asked-age">{` · ${formatAge(t, now - askedAt)}`}</span> : null;
}

/** A live thread's state in words, with its background work or how long its question has waited. */
export function StateBadge({ session, state }: { session: string; state?: string }) {
  const t = useTranslate();
  const work = useBackgroundWork(session);
  const known = knownState(state);
  const label = t(known ? stateLabels[known] : 'threads.live');
  const isWorking = known === 'working';
  return (
    <span className={`badge ${known ?? 'live'}`} title={isWorking ? withBackgroundText(label, t, work) : undefined}>
      {isWorking ? withBackgroundCount(label, work) : label}
      {known === 'approval' && <AskedAge session={session} />}
    </span>
  );
}

/** A row's age in its largest unit, rounded: 5m, 3h, 2d. */
function rowAge(t: Translate, seconds: number): string {
  if (seconds < 3_600) return t('home.agoMinutes', { n: Math.max(1, Math.round(seconds / 60)) });
  if (seconds < 86_400) return t('home.agoHours', { n: Math.round(seconds / 3_600) });
  return t('home.agoDays', { n: Math.round(seconds / 86_400) });
}

/** What a thread that is not live shows in place of a state. */
export function Age({ at, session }: { at: number; session: string }) {
  const t = useTranslate();
  return <span className="row-age">{rowAge(t, useServerNow(60, session) - at)}</span>;
}
