/*
 * Offers the ways to keep a thread quiet: fixed times, the server's shift rules and a custom time,
 * plus an item to end the present state. All of them report through the one `onPick`, whose value
 * tells them apart. The times are worked out from the ticking server clock, so a sheet left open
 * still counts from the present.
 */
import { fetchQuietRules, type QuietChoice } from '~/core/api/conversations/sessionMarks';
import type { QuietRule } from '~/core/model/sessionRow';
import { quietLabel } from '~/core/sessions/holds/holdLabels';
import type { Hold } from '~/core/sessions/holds/holdRules';
import { nextSevenAm, oneHourFromNow } from '~/core/sessions/holds/snooze';
import { formatSentence } from '~/i18n/formatSentence';
import { useTranslate } from '~/i18n/runtime';
import { useLoad } from '~/lib/async/useLoad';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { CustomTimePicker } from './CustomTimePicker';
import { useServerTicker } from './useServerTicker';

interface QuietSheetProps {
  title: string;
  current: Hold | null;
  /** The shift rule that the thread follows. */
  rule: QuietRule | null;
  /** The server whose rules are offered. Absent for threads of several servers, which don't share any. */
  server?: string;
  /**
   * Gets a time in seconds, null from the `thread.quietOff` item, a `shifts` rule with its source,
   * or false to end the quiet state.
   */
  onPick: (choice: QuietChoice) => void;
  onClose: () => void;
}

/** Asks for how long a thread stays quiet. */
export function QuietSheet({ title, current, rule, server, onPick, onClose }: QuietSheetProps) {
  const t = useTranslate();
  // The server is both the key of the load and the argument of the request. Without a server the
  // key is null.
  const load = useLoad(server ? [server] : null, (signal) => fetchQuietRules(signal, server));
  const now = useServerTicker(server);
  // Until the load has data, the thread's own rule stands in as the whole list, so the present
  // choice can already be seen. Without such a rule the list is empty.
  const rules = load.data?.rules ?? (rule ? [rule] : []);
  const label = t('thread.quietTitle');
  // A hold takes precedence over the rule in the text. With neither, `state` is null, and both the
  // text and the item that ends the quiet state are left out.
  const state = current ? quietLabel(t, current) : rule && t('thread.quietRuleAwake', { rule: rule.label });
  return (
    <ChoiceSheet label={label} title={title} onClose={onClose}>
      <p className="hint">
        {state && <strong>{formatSentence(state)}</strong>} {t('thread.quietNote')}
      </p>
      <ChoiceMenu label={label}>
        <MenuItem onClick={() => onPick(oneHourFromNow(now))}>{t('thread.quietHour')}</MenuItem>
        <MenuItem onClick={() => onPick(nextSevenAm(new Date(now)))}>{t('thread.quietTomorrow')}</MenuItem>
        <MenuItem onClick={() => onPick(null)}>{t('thread.quietOff')}</MenuItem>
        {rules.map(({ source, label: name }) => (
          <MenuItem key={source} chosen={source === rule?.source} onClick={() => onPick({ rule: 'shifts', source })}>
            {name}
          </MenuItem>
        ))}
        {state && (
          <MenuItem className="choice-off" onClick={() => onPick(false)}>
            {t('thread.quietEnd')}
          </MenuItem>
        )}
      </ChoiceMenu>
      <CustomTimePicker
        now={now}
        forLabel="thread.quietForLabel"
        atLabel="thread.quietAtLabel"
        go="thread.quietGo"
        endText="thread.quietUntilEnd"
        onPick={onPick}
      />
    </ChoiceSheet>
  );
}
