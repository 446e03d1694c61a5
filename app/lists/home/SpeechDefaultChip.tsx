/*
 * Shows the chosen speech level of the page's server as a link to its setting. Nothing is rendered
 * while no level is known or when it is the usual one.
 */
import { Link } from 'react-router';
import { usePageServer } from '~/core/net/pageServer';
import { setSettingsServer } from '~/core/net/routing/pinnedServers';
import { useChosenSpeechDefault, usualSpeechLevel } from '~/core/speech/speechDefault';
import { useTranslate } from '~/i18n/runtime';
import { clip } from '~/lib/text';
import { speechLevelMenu } from '~/sessions/speechLevels';

/** A header chip that shows the read-aloud level of the page's server when it is not the default. */
export function SpeechDefaultChip() {
  const t = useTranslate();
  const server = usePageServer();
  const level = useChosenSpeechDefault(server);
  if (!level || level === usualSpeechLevel) return null;

  // A level that the menu doesn't list still gets a chip: its raw name clipped to 20, without a
  // class for the level. The click pins the settings to this server before the link navigates.
  const entry = speechLevelMenu.find((one) => one.level === level);
  const label = entry ? t(entry.label) : clip(level, 20);
  const name = t('settings.speechDefaultChip', { level: label });
  return (
    <Link
      className={entry ? `badge speech-default-chip ${level}` : 'badge speech-default-chip'}
      to="/settings#speech-default"
      title={name}
      aria-label={name}
      data-testid="speech-default-chip"
      onClick={() => setSettingsServer(server)}
    >
      {label}
    </Link>
  );
}
