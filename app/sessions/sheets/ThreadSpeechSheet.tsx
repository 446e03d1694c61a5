/*
 * Lets the user set how a thread is read aloud: a level menu first, then a voice picker and a
 * switch for spoken thinking if a single thread is given. The level belongs to the caller, which
 * gets each pick through `onPick`. Voice and thinking load and save themselves through
 * `useThreadSetting`, which joins a load to a saved value, and they draw nothing until the load
 * has answered. Both go back to the default by saving null.
 */
import { Link } from 'react-router';
import {
  fetchSessionVoice,
  fetchThinkingSpeech,
  fetchVoiceSettings,
  setSessionVoice,
  setThinkingSpeech,
  type Voice,
} from '~/core/api/speech/voices';
import { unlessRefused } from '~/core/model/apiError';
import type { SessionRow } from '~/core/model/sessionRow';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';
import { serverOf } from '~/core/net/routing/threadServers';
import { sessionTitle } from '~/core/sessions/rows/knownSessions';
import { useSpeechDefault } from '~/core/speech/speechDefault';
import { languageName } from '~/i18n/languageNames';
import { type Translate, useTranslate } from '~/i18n/runtime';
import { useLateFailure } from '~/lib/async/lateFailure';
import { useLoad } from '~/lib/async/useLoad';
import { type Saved, useSaved } from '~/lib/async/useSaved';
import { own as ownValue } from '~/lib/data/records';
import { dotted } from '~/lib/text';
import { ChoiceMenu } from '~/sessions/ChoiceSheet';
import { speechLevelMenu, speechLevelName } from '~/sessions/speechLevels';
import { MenuItem } from '~/shell/overlay/MenuItem';
import { Sheet } from '~/shell/overlay/Sheet';
import { Key } from '~/shell/ui/Key';
import { KeyRow } from '~/shell/ui/KeyRow';
import { Note } from '~/shell/ui/Note';
import { Select } from '~/shell/ui/rows/Select';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import { isEdgeVoice, isServerOnlyVoice, providerName, voiceLanguages } from '~/speech/voices/voiceNames';
import './sheets.css';

type VoiceChoice = Awaited<ReturnType<typeof fetchSessionVoice>>;

/**
 * Parts that do not apply come out false or empty and are filtered away, so a voice with neither
 * note is just its name, with no stray dots.
 */
const voiceText = (t: Translate, voice: Voice) =>
  [
    voice.label || voice.name,
    !isEdgeVoice(voice) && providerName(voice.provider),
    isServerOnlyVoice(voice) && t('settings.voiceOnServerOnly'),
  ]
    .filter(Boolean)
    .join(' · ');

/** The voices on offer, in one group per accent. */
function voiceGroups(choice: VoiceChoice) {
  const offered = new Set(choice.voices.map(({ name }) => name));
  const groups = voiceLanguages(choice).flatMap((language) =>
    language.accents.map(({ locale, name, voices }) => ({
      label: languageName(locale, name ? `${language.name} (${name})` : language.name),
      voices: voices.filter((voice) => offered.has(voice.name)),
    })),
  );
  // An accent can lose all its voices to the filter above. Dropping it avoids an empty group and
  // lets the picker key each group by its first voice.
  return groups.filter(({ voices }) => voices.length > 0);
}

/**
 * The default's id may lack the `edge:` prefix that a voice's name carries, so the id `x` matches
 * a voice named `x` or `edge:x`. With no match, or no label on it, the id itself is returned.
 */
const defaultVoiceName = ({ voices, default_voice: id }: VoiceChoice) =>
  voices.find(({ name }) => name === id || name === `edge:${id}`)?.label || id;

/** A setting of one thread; undefined until it has loaded. A sheet that opens while it is being saved shows the change, too. */
function useThreadSetting<T>(
  session: string,
  label: string,
  read: (session: string) => Promise<T>,
  save: (value: T) => Promise<T>,
): Saved<T | undefined> {
  // The session is the only dependency given, so the result of `read` must depend on nothing else.
  const { data } = useLoad([session], () => read(session));
  const begin = useLateFailure();
  // The value is undefined until the load answers, and the saver then sends nothing. The name
  // joins label and session, which keeps the voice and the thinking of one thread apart, as well
  // as the same setting of two threads.
  return useSaved<T | undefined>(
    data,
    async (value) => value && save(value),
    unlessRefused(() => read(session)),
    { name: `${label} ${session}`, begin: () => begin(dotted(sessionTitle(session), label)) },
  );
}

/** Picks the voice that reads one thread. Shows nothing until the server has listed its voices. */
function SessionVoicePicker({ session }: { session: string }) {
  const t = useTranslate();
  // An absent `voice` goes out as null, which clears the thread's own choice.
  const setting = useThreadSetting(session, t('settings.voice'), fetchSessionVoice, ({ voice }) =>
    setSessionVoice(session, voice ?? null),
  );
  const server = serverOf(session);
  // Stays false until the voice settings have loaded, so the server-only hint below cannot show
  // before that.
  const phoneSpeaks = useLoad([server], (signal) => fetchVoiceSettings({ signal, server })).data?.mode === 'phone';
  const { value: choice, set, error } = setting;
  // The hooks stand above this return, since React needs the same hooks to run on every render.
  if (!choice) return null;

  // The empty string stands for the default in the select, and `onChange` turns it back into
  // undefined.
  const current = choice.voice ?? '';
  const groups = voiceGroups(choice);
  // Undefined if the thread's voice is not on offer. The select then gets an extra option with the
  // raw name, so that it still shows what is set.
  const chosen = groups.flatMap(({ voices }) => voices).find(({ name }) => name === current);
  return (
    <section className="session-voice">
      <h3>{t('settings.voice')}</h3>
      <Select
        aria-label={t('settings.voice')}
        value={current}
        onChange={(event) => set({ ...choice, voice: event.target.value || undefined })}
      >
        <option value="">{[t('thread.voiceDefault'), defaultVoiceName(choice)].filter(Boolean).join(' — ')}</option>
        {current && !chosen && <option value={current}>{current}</option>}
        {groups.map(({ label, voices }) => (
          <optgroup key={voices[0]?.name} label={label}>
            {voices.map((voice) => (
              <option key={voice.name} value={voice.name}>
                {voiceText(t, voice)}
              </option>
            ))}
          </optgroup>
        ))}
      </Select>
      {error && <Note failed>{t('thread.notChanged', { why: error.message })}</Note>}
      <p className="hint">{t('thread.voiceNote')}</p>
      {phoneSpeaks && chosen && isServerOnlyVoice(chosen) && (
        <p className="hint" data-testid="session-voice-server-note">
          {t('settings.voiceThreadServerNote')}
        </p>
      )}
    </section>
  );
}

/** Whether a thread's agent has its thinking read aloud. Shows nothing until the server has said. */
function ThinkingSpeechSwitch({ session }: { session: string }) {
  const t = useTranslate();
  // `enabled` is sent only as the thread's own choice; without `own`, null is sent in its place.
  const setting = useThreadSetting(session, t('thread.thinkingSpeech'), fetchThinkingSpeech, ({ enabled, own }) =>
    setThinkingSpeech(session, own ? enabled : null),
  );
  const { value: thinking, set, error } = setting;
  if (!thinking) return null;

  const { enabled, supported, own } = thinking;
  // The switch locks only when spoken thinking is both unsupported and off, so one that is on can
  // still be turned off. Flipping it makes the choice the thread's own, and the key below gives
  // that up again.
  return (
    <div>
      <SwitchRow
        label={t('thread.thinkingSpeech')}
        hint={t(supported ? 'thread.thinkingSpeechNote' : 'thread.thinkingSpeechUnavailable')}
        checked={enabled}
        disabled={!supported && !enabled}
        error={error && t('thread.notChanged', { why: error.message })}
        onChange={(next) => set({ ...thinking, enabled: next, own: true })}
      />
      {own && <Key onClick={() => set({ ...thinking, own: false })}>{t('thread.backToDefault')}</Key>}
    </div>
  );
}

/**
 * Keyed by where the fallback comes from. Another source, such as `default`, has no entry and gets
 * the general `thread.useDefault` text.
 */
const resetLabels = { person: 'thread.useDefaultPerson', room: 'thread.useDefaultChat' } as const;

interface ThreadSpeechSheetProps {
  title?: string;
  /** Without it, as for several threads, only the level can be set. */
  session?: string;
  /** The server whose default applies. Absent for threads of several servers, which may differ. */
  server?: string;
  /**
   * Without it no level is marked as chosen.
   */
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
  const { title, session, server, current, own, fallback, onPick, onClose } = props;
  const t = useTranslate();
  const serverDefault = useSpeechDefault(server);
  const from = fallback?.from ?? 'default';
  // A fallback from a person or room goes before the server default: one from `room` tags the
  // room's level, while no fallback tags the server's. While this is undefined, neither the tag
  // nor the reset item shows.
  const followed = from === 'default' ? serverDefault : fallback?.level;
  const leaveForSettings = () => {
    // Points the settings at the server whose default is shown here before the link opens them.
    // Threads of several servers have no such server, and the settings then stay on the one they
    // had.
    if (server) setSettingsServer(server);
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
                {t(ownValue(resetLabels, from) ?? 'thread.useDefault', { level: speechLevelName(t, followed) })}
              </span>
              <span className="hint">{t('thread.clearsOwnPriority')}</span>
            </span>
          </MenuItem>
        )}
      </ChoiceMenu>
      {serverDefault && (
        <p className="hint">
          {t.rich('thread.defaultForAll', { level: speechLevelName(t, serverDefault), link: settingsLink })}
        </p>
      )}
      {session && <SessionVoicePicker key={`voice ${session}`} session={session} />}
      {session && <ThinkingSpeechSwitch key={`thinking ${session}`} session={session} />}
      <KeyRow>
        <Key onClick={onClose}>{t('common.close')}</Key>
      </KeyRow>
    </Sheet>
  );
}
