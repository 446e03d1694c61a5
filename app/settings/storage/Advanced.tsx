/*
 * Draws switches whose values live outside the component, each read through a hook and written by
 * its matching setter. Advanced mode decides whether the rows for ignored files and inspection
 * appear, and the latter also needs the native app. The link to the audio page depends on audio
 * mode alone.
 */
import { setAudioMode, useAudioMode } from '~/core/device/audioMode';
import { setShowIgnoredFiles, useShowIgnoredFiles } from '~/core/git/ignoredFiles';
import { isNative } from '~/core/native/bridge';
import { setInspectable, useInspectable } from '~/core/native/shell/inspectable';
import { setAdvancedMode, useAdvancedMode } from '~/core/net/features/advancedMode';
import { useTranslate } from '~/i18n/runtime';
import { LinkRow } from '~/shell/ui/rows/LinkRow';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

/** The switches of this device that most people never need. */
export function Advanced() {
  const t = useTranslate();
  const advanced = useAdvancedMode();
  const audioMode = useAudioMode();
  // Read even while its row is hidden: React needs the same hooks in the same order on each
  // render, so this call cannot move inside the condition below.
  const showsIgnored = useShowIgnoredFiles();
  const inspectable = useInspectable();
  // Switching advanced mode off removes the rows that depend on it, but this component does not
  // call their setters then.
  return (
    <Section title={t('settings.advanced')}>
      <SwitchRow
        label={t('settings.advanced')}
        hint={t('settings.advancedHint')}
        checked={advanced}
        onChange={setAdvancedMode}
      />
      <SwitchRow
        label={t('settings.audioMode')}
        hint={t('settings.audioModeHint')}
        checked={audioMode}
        onChange={setAudioMode}
      />
      {audioMode && <LinkRow to="/audio-mode" label={t('nav.audioMode')} />}
      {advanced && (
        <SwitchRow
          label={t('settings.hiddenFiles')}
          hint={t('settings.hiddenFilesHint')}
          checked={showsIgnored}
          onChange={setShowIgnoredFiles}
        />
      )}
      {advanced && isNative() && (
        <SwitchRow
          label={t('settings.inspectable')}
          hint={t('settings.inspectableHint')}
          checked={inspectable}
          onChange={setInspectable}
        />
      )}
    </Section>
  );
}
