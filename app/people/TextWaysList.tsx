/*
 * Draws the ways to text a person as buttons and reports the picked one to its caller, keeping no
 * state itself. It serves both as a list of actions and, when `chosen` is given, as a choice with
 * one way marked.
 */
import { Check, MessageCircle, MessageCirclePlus } from 'lucide-react';
import type { TextOption, TextOptions } from '~/core/api/people/contacts';
import { useTranslate } from '~/i18n/runtime';
import { Button } from '~/shell/ui/Button';
import { LoadState } from '~/shell/ui/feedback/LoadState';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { RowText } from '~/shell/ui/rows/RowText';
import { canUseWay, textWayKey } from './textWays';
import './people.css';

interface TextWaysListProps {
  /** The person's name. */
  name: string;
  /**
   * Null while there is nothing to list, which shows as loading unless `error` is set.
   */
  ways: TextOptions | null;
  /**
   * An empty string counts as no error.
   */
  error?: string;
  busy?: boolean;
  /** The key of the marked way, where the list is a choice. */
  chosen?: string | null;
  onPick: (way: TextOption) => void;
  /** Offers to load the ways again after a failure. */
  onRetry?: () => void;
}

/** The ways to text a person, one key each. It shows `error` itself. */
export function TextWaysList({ name, ways, error, busy = false, chosen, onPick, onRetry }: TextWaysListProps) {
  const t = useTranslate();
  const services = ways?.services ?? [];
  // `LoadState` is told of no error, because the message is shown at the end of the list and would
  // otherwise appear twice. The retry key needs `ways` to be null: after a failed start the list
  // is still there to pick from.
  return (
    <div className="text-ways" data-testid="text-ways">
      <LoadState of={{ data: ways ?? undefined, error: undefined, loading: !error }} />
      {ways && !services.length && <Note>{t('people.textNone', { name })}</Note>}
      {ways?.services.map((way) => {
        const key = textWayKey(way);
        // A way with a `room` has a chat already; one without gets the other icon and the badge
        // for a new chat.
        const Icon = way.room ? MessageCircle : MessageCirclePlus;
        // `chosen` left undefined means no choice, so `aria-pressed` is omitted; null means a
        // choice with nothing marked yet. With `can_start` false, a way that has a `room` stays
        // enabled and one without is disabled.
        return (
          <Button
            key={key}
            className="ui-row-main"
            data-testid="text-way"
            aria-pressed={chosen === undefined ? undefined : key === chosen}
            disabled={!canUseWay(way, ways)}
            waits={busy}
            onClick={() => onPick(way)}
          >
            <Icon size="1.25em" aria-hidden />
            <RowText label={way.name || way.service} hint={way.detail || way.address} />
            {!way.room && <span className="badge">{t('people.textNew')}</span>}
            {key === chosen && <Check size="1.25em" aria-hidden />}
          </Button>
        );
      })}
      {ways && services.length > 0 && !ways.can_start && <Note>{t('people.textCantStart', { why: ways.why })}</Note>}
      {error && <Note failed>{error}</Note>}
      {error && !ways && onRetry && <Key onClick={onRetry}>{t('common.retry')}</Key>}
    </div>
  );
}
