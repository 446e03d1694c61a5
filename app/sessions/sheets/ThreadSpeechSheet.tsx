import { Link } from 'react-router';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';
import type { SessionRow } from '~/core/sessions/sessionRow';
import { useSpeechDefault } from '~/core/speech/speechDefault';
import { useTranslate } from '~/i18n/runtime';
import { own as ownValue } from '~/lib/data/records';
import { ChoiceMenu } from '~/sessions/ChoiceSheet';
import { speechLevelMenu } from '~/sessions/speechLevels';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { SessionVoicePicker } from './SessionVoicePicker';
import { ThinkingSpeechSwitch } from './ThinkingSpeechSwitch';
import './sheets.css';

const resetLabels = { person: 'thread.useDefaultPerson', room: 'thread.useDefaultChat' } as const;

interface ThreadSpeechSheetProps {
  title?: string;
  /** Without it, as for several threads, only the level can be set. */
  session?: string;
  /** The server whose default applies; the current one when absent. */
  server?: string | null;
  current?: string;
  /** The level was chosen for this thread. */
  own: boolean;
  fallback?: SessionRow['speech_fallback'];
  /** A level, or "default". */
  onPick: (level: string) => void;
  onClose: () => void;
}

/** Sets when a thread is read aloud, in which voice, and whether its thinking is. */
export function ThreadSpeechSheet(props: ThreadSpeechSheetProps) {
  const { title, session, server = null, current, own, fallback, onPick, onClose } = props;
  const t = useTranslate();
  const serverDefault = useSpeechDefault(server);
  const from = fallback?.from ?? 'default';
  const followed = from === 'default' ? serverDefault : fallback?.level;
  const nameOf = (level: string) => {
    const entry = speechLevelMenu.find((one) => one.level === level);
    return entry ? t(entry.label) : level;
  };
  const leaveForSettings = () => {
    setSettingsServer(server);
    onClose();
  };
  const settingsLink = (
    <Link to="/settings#speech-default" onClick={leaveForSettings}>
      {t('thread.changeInSettings')}
    </Link>
  );
  return (
    <Sheet label={t('thread.speech')} className="choice-sheet speech-level-sheet" hint={title} onClose={onClose}>
      <h3>{t('thread.speechPriority')}</h3>
      <ChoiceMenu label={t('thread.speechPriority')}>
        {speechLevelMenu.map(({ level, label, note }) => (
          <MenuItem key={level} chosen={level === current} onClick={() => onPick(level)}>
            <span className="choice-text">
              <span>
                {t(label)}
                {level === followed && <span className="hint">{t('thread.defaultTag')}</span>}
              </span>
              <span className="hint">{t(note)}</span>
            </span>
          </MenuItem>
        ))}
        {own && followed && (
          <MenuItem onClick={() => onPick('default')}>
            <span className="choice-text">
              <span className="choice-off">
                {t(ownValue(resetLabels, from) ?? 'thread.useDefault', { level: nameOf(followed) })}
              </span>
              <span className="hint">{t('thread.clearsOwnPriority')}</span>
            </span>
          </MenuItem>
        )}
      </ChoiceMenu>
      {serverDefault && (
        <p className="hint">{t.rich('thread.defaultForAll', { level: nameOf(serverDefault), link: settingsLink })}</p>
      )}
      {session && <SessionVoicePicker key={`voice ${session}`} session={session} />}
      {session && <ThinkingSpeechSwitch key={`thinking ${session}`} session={session} />}
    </Sheet>
  );
}
