/*
 * Draws the sheet that says when the server restarts and what holds the restart back. One restart
 * record decides what appears: while its state is firing, only the notice that the restart is
 * happening; before that, the clock time and, if something is waited for, a list with one row per
 * entry. A row leads to its thread unless the entry has none or the user is already in it, and
 * following the link also closes the sheet.
 */
import { Link } from 'react-router';
import { threadPath } from '~/core/net/links/threadLinks';
import type { RestartHold } from '~/core/sessions/reads/listAnswers';
import { useChanged } from '~/core/sessions/rows/rowStore';
import { formatDate, useTranslate } from '~/i18n/runtime';
import { own } from '~/lib/data/records';
import { List, ListRow } from '~/shell/ui/rows/ListRow';
import { Section } from '~/shell/ui/rows/Section';
import { OverviewSheet } from './OverviewSheet';

/**
 * A kind that is missing here gets the kindTurn text in BusyRow, so an unknown kind still has a
 * hint.
 */
const kindTexts = {
  agents: 'restartSheet.kindAgents',
  own: 'restartSheet.kindOwn',
  speech: 'restartSheet.kindSpeech',
} as const;

interface RestartSheetProps {
  restart: RestartHold;
  /** The thread that the user is in. */
  here: string;
  onClose: () => void;
}

function BusyRow({
  entry,
  here,
  onClose,
}: Omit<RestartSheetProps, 'restart'> & { entry: RestartHold['waiting_on'][0] }) {
  const t = useTranslate();
  const { session, label, kind } = entry;
  // Hooks have to run on every render, so an entry without a session still makes this call, with
  // an empty id.
  const { title } = useChanged({ session: session ?? '', title: label || t('restartSheet.untitled') });
  // Speech that belongs to no session has a fixed name; speech inside a session goes by that
  // thread's title.
  const name = kind === 'speech' && !session ? t('restartSheet.speechName') : title;
  // This is falsy for an entry without a session and for the current thread. The label below then
  // falls back: the current thread gets the thisThread wording, an entry without a session its
  // bare name.
  const link = session && session !== here && (
    <Link className="link" to={threadPath(session)} onClick={onClose}>
      {name}
    </Link>
  );
  return (
    <ListRow
      testId="restart-row"
      data-kind={kind}
      label={link || (session ? t('restartSheet.thisThread', { name }) : name)}
      hint={t(own(kindTexts, kind) ?? 'restartSheet.kindTurn')}
    />
  );
}

/** Says when the server restarts, and what it waits for. */
export function RestartSheet({ restart, here, onClose }: RestartSheetProps) {
  const t = useTranslate();
  const { state, deadline = 0, waiting_on: waitingOn } = restart;
  const isFiring = state === 'firing';
  // The deadline is in seconds and dates count milliseconds, so 1,700,000,000 becomes
  // 1,700,000,000,000. The default of 0 keeps this a number when the record has no deadline, as
  // the firing text doesn't use the time.
  const time = formatDate(deadline * 1_000, { hour: 'numeric', minute: '2-digit' });
  return (
    <OverviewSheet title={t('restartSheet.title')} onClose={onClose}>
      <p data-testid="restart-when">{isFiring ? t('statusLine.restarting') : t('restartSheet.when', { time })}</p>
      {!isFiring && waitingOn.length > 0 && (
        <Section title={t('restartSheet.waitingOn')}>
          <List testId="restart-list">
            {waitingOn.map((entry) => (
              <BusyRow
                key={`${entry.session}:${entry.kind}:${entry.label}`}
                entry={entry}
                here={here}
                onClose={onClose}
              />
            ))}
          </List>
        </Section>
      )}
      <p className="hint">{t('restartSheet.held')}</p>
    </OverviewSheet>
  );
}
