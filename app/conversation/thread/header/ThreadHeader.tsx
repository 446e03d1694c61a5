/*
 * Builds a thread's header from the page context and the live fields: the navigation with the
 * title in it, a tip about the title, a row of hints and badges, and a call link. Each badge
 * stands for one condition and is left out when that doesn't hold. A sealed thread gets its title
 * as plain text and neither the tip nor the call link.
 */
import { Phone } from 'lucide-react';
import { useThreadMenu } from '~/conversation/menu/useThreadMenu';
import { ChipTip } from '~/conversation/suggestions/ChipTip';
import { useLiveField, useThreadPage } from '~/conversation/thread/page/pageContext';
import { useOverrides } from '~/core/sessions/overrides';
import type { BackgroundWork } from '~/core/sessions/reads/listAnswers';
import { isRoom, rowNetworkName } from '~/core/sessions/rowKinds';
import { withBackgroundText } from '~/core/sessions/states/backgroundWork';
import { type TextKey, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { BackButton } from '~/shell/nav/back/BackButton';
import { Nav } from '~/shell/nav/Nav';
import { UserChip } from '~/shell/profile/UserChip';
import { useTip } from '~/shell/tips/useTip';
import { TitleKey } from './TitleKey';

/**
 * The keys double as CSS class names in StateBadge, so a renamed key needs its style renamed too.
 */
const stateLabels: Record<string, TextKey> = {
  working: 'thread.stateWorking',
  waiting: 'thread.stateWaiting',
  approval: 'thread.stateApproval',
  live: 'thread.stateLive',
  ended: 'thread.stateEnded',
};

interface StateProps {
  /** The agent's word for what it does, else whether the thread runs. */
  state: string | null;
  /** What runs beside its turn. */
  background: BackgroundWork | null;
}

/**
 * Shows a known state in the user's language with its own class. Any other text is the agent's own
 * wording: it appears as it came, in a plain badge, and never ends up in the class name.
 * Background work is added to the label only while the state is working.
 */
function StateBadge({ state, background }: StateProps) {
  const t = useTranslate();
  if (!state) return null;
  const key = own(stateLabels, state);
  const label = key ? t(key) : state;
  return (
    <span className={key ? `badge ${state}` : 'badge'}>
      {state === 'working' ? withBackgroundText(label, t, background) : label}
    </span>
  );
}

interface FreshnessProps {
  /** What shows comes from this device. */
  stale: boolean;
  /** The thread's stream does not stay up. */
  polling: boolean;
}

/** Says when the page may be behind the thread. */
function Freshness({ stale, polling }: FreshnessProps) {
  // Only one hint shows at a time. Stale comes first, since then what is on screen may be old,
  // while polling only tells how updates arrive.
  const t = useTranslate();
  if (stale) return <span className="hint">{t('thread.updating')}</span>;
  if (!polling) return null;
  return (
    <span className="hint" title={t('thread.pollingHint')}>
      {t('thread.polling')}
    </span>
  );
}

/**
 * The host is named in both the badge and its hint, so the caller draws this only when the row has
 * one.
 */
function FrozenBadge({ host }: { host: string }) {
  const t = useTranslate();
  return (
    <span className="badge" data-testid="frozen-badge" title={t('thread.frozen.hint', { host })}>
      {t('thread.frozen.badge', { host })}
    </span>
  );
}

/**
 * The icon is hidden from screen readers, so the label on the link is what names it and the number
 * it calls.
 */
function CallLink({ number }: { number: string }) {
  const t = useTranslate();
  const label = t('thread.callNumber', { number });
  return (
    <a className="icon" href={`tel:${number}`} data-testid="thread-call" title={label} aria-label={label}>
      <Phone size="1em" aria-hidden="true" />
    </a>
  );
}

/**
 * Looks the button up when called, not when the header renders, as it isn't in the document before
 * then. The class must match the one that TitleKey puts on its button.
 */
const titleKey = () => document.querySelector('.title-button');

/** The thread's name, how it stands, and whether the page is up to date. */
export function ThreadHeader() {
  const { session, title, row, sealed, state, arrival } = useThreadPage();
  const background = useLiveField('background');
  const stale = useLiveField('stale');
  // Any transport other than poll counts as up to date here, also one that isn't known yet.
  const polling = useLiveField('transport') === 'poll';
  const t = useTranslate();
  const { isArchived } = useOverrides();
  // Narrows the row to a room once, so that the network name and the phone number below are read
  // from rooms only.
  const room = isRoom(row) ? row : undefined;
  const person = row?.contact;
  // Whoever has opened the title needs to be told of it no more.
  const [tip, hideTip, neverTip] = useTip('mivora.chat.nameTip', 3, arrival.fresh && !sealed && !person);
  const key = <TitleKey onRename={neverTip} />;
  const menu = useThreadMenu();
  return (
    <header className="bar thread-bar">
      <Nav current="chats" inside name={sealed ? title : key} under={<BackButton />} chat={menu} chatTitle={title} />
      {tip && (
        <div className="name-tip">
          <ChipTip testId="name-tip" words={t('thread.nameTip')} aim={titleKey} onClose={hideTip} onNever={neverTip} />
        </div>
      )}
      <span className="thread-sub">
        {room && (
          <span className="hint" data-testid="thread-network">
            {rowNetworkName(room)}
          </span>
        )}
        <Freshness stale={stale} polling={polling} />
        <StateBadge state={state} background={background} />
        {sealed && <span className="badge">{t('thread.sealedBadge')}</span>}
        {row?.frozen?.host && <FrozenBadge host={row.frozen.host} />}
        {isArchived(session, row?.archived) && <span className="badge">{t('thread.archivedBadge')}</span>}
      </span>
      {room?.phone && !sealed && <CallLink number={room.phone} />}
      <UserChip compact />
    </header>
  );
}
