import type { Mute } from '~/core/model/sessionRow';
import type { NetworkCaps } from '~/core/phone/companion/networkCaps';
import { muteLabel } from '~/core/sessions/holds/holdLabels';
import { formatSentence } from '~/i18n/formatSentence';
import { useTranslate } from '~/i18n/runtime';
import { ChoiceMenu, ChoiceSheet } from '~/sessions/ChoiceSheet';
import { ShareMark } from '~/sessions/menu/ShareMark';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { useServerTicker } from './useServerTicker';

/** For how long a thread can be muted; `until` is in seconds, null without an end. */
function muteChoices(nowMs: number) {
  const now = Math.floor(nowMs / 1_000);
  return [
    { key: 'hour', label: 'thread.muteHour', until: now + 3_600 },
    { key: 'eight', label: 'thread.muteEight', until: now + 8 * 3_600 },
    { key: 'day', label: 'thread.muteDay', until: now + 24 * 3_600 },
    { key: 'off', label: 'thread.muteOff', until: null },
  ] as const;
}

interface MuteSheetProps {
  title: string;
  current: Mute | null;
  /** Where the thread is. Absent for threads of several servers. */
  server?: string;
  shares?: NetworkCaps | null;
  /** A time in seconds; null mutes without an end, false unmutes. */
  onPick: (until: number | null | false) => void;
  onClose: () => void;
}

/** Asks for how long a thread's notifications stay off. */
export function MuteSheet({ title, current, server, shares, onPick, onClose }: MuteSheetProps) {
  const t = useTranslate();
  const now = useServerTicker(server);
  const label = t('thread.muteTitle');
  return (
    <ChoiceSheet label={label} title={title} onClose={onClose}>
      <p className="hint">
        {current && <strong>{formatSentence(muteLabel(t, current))}</strong>} {t('thread.muteNote')}
      </p>
      {shares && (
        <p>
          <ShareMark how={shares.caps.mute} network={shares.name} />
        </p>
      )}
      <ChoiceMenu label={label} testId="mute-sheet">
        {muteChoices(now).map((choice) => (
          <MenuItem key={choice.key} onClick={() => onPick(choice.until)}>
            {t(choice.label)}
          </MenuItem>
        ))}
        {current && (
          <MenuItem className="choice-off" onClick={() => onPick(false)}>
            {t('thread.unmute')}
          </MenuItem>
        )}
      </ChoiceMenu>
    </ChoiceSheet>
  );
}
