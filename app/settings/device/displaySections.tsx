/*
 * Draws the settings sections for the bars, reading along, the black screen, tips and pictures.
 * The sections do not call one another. FollowAlong, FollowLead, Tips and Pictures take their
 * setting from a hook and hand changes to the setter that belongs to it, so they keep no copy.
 * FullScreen and BlackByItself show a value held apart from the one that the setter receives, and
 * therefore write both on a change.
 */
import { Minus, Plus } from 'lucide-react';
import { useState } from 'react';
import { setShowAmbient, useShowAmbient } from '~/core/device/showAmbient';
import { type BlackMode, setBlackMode } from '~/core/native/surfaces/blackScreen';
import {
  followLeadDefault,
  followLeadMax,
  followLeadMin,
  followLeadStep,
  setFollowAlongOn,
  setFollowLead,
  useFollowAlongOn,
  useFollowLead,
} from '~/core/thread/spoken/followAlong';
import { formatNumber, useTranslate } from '~/i18n/runtime';
import { Keys, Stack } from '~/settings/page/Stack';
import { useSettings } from '~/settings/page/state/settingsContext';
import { fullScreenOnScroll, setFullScreenOnScroll } from '~/shell/bars/bars';
import { resetTips, setTipsOn, useTipsOn } from '~/shell/tips/tips';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';
import './device.css';

/** Whether the bars fold away on scrolling. */
export function FullScreen() {
  const t = useTranslate();
  // The stored setting is taken over on the first render only. A change made elsewhere while this
  // section is mounted does not move the switch.
  const [on, setOn] = useState(fullScreenOnScroll);
  // The state moves the switch and the setter passes the choice on to the bars. Without the first
  // the switch would stay where it was, without the second the choice would not leave this
  // section.
  const change = (next: boolean) => {
    setOn(next);
    setFullScreenOnScroll(next);
  };
  return (
    <Section title={t('fullScreen.enter')}>
      <SwitchRow label={t('fullScreen.onScroll')} checked={on} onChange={change} />
    </Section>
  );
}

/** Whether a thread scrolls with the voice that reads it. */
export function FollowAlong() {
  const t = useTranslate();
  const on = useFollowAlongOn();
  return (
    <Section title={t('settings.followAlong')} hint={t('settings.followAlongHint')}>
      <SwitchRow label={t('settings.scrollWithVoice')} checked={on} onChange={setFollowAlongOn} />
    </Section>
  );
}

/** How far the highlighted sentence runs ahead of the voice. */
export function FollowLead() {
  const t = useTranslate();
  const lead = useFollowLead();
  // One decimal is both the least and the most, so a lead of 1 reads as 1.0 and the text does not
  // change length between whole and half values.
  const seconds = formatNumber(lead, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  // Makes a click handler that moves the lead by one step, down for -1 and up for 1, counted from
  // the lead of this render. It checks no limits itself: the minus key is disabled at
  // followLeadMin and the plus key at followLeadMax.
  const step = (by: number) => () => setFollowLead(lead + by * followLeadStep);
  return (
    <Section title={t('settings.followLead')} hint={t('settings.followLeadHint')}>
      <Keys>
        <Key aria-label={t('settings.lessLead')} disabled={lead <= followLeadMin} onClick={step(-1)}>
          <Minus size="1.1em" aria-hidden />
        </Key>
        <output className="follow-lead-value">{t('settings.leadSeconds', { seconds })}</output>
        <Key aria-label={t('settings.moreLead')} disabled={lead >= followLeadMax} onClick={step(1)}>
          <Plus size="1.1em" aria-hidden />
        </Key>
        {lead !== followLeadDefault && (
          <Key look="quiet" onClick={() => setFollowLead(followLeadDefault)}>
            {t('settings.reset')}
          </Key>
        )}
      </Keys>
    </Section>
  );
}

/** When the phone turns its screen black without being asked. */
export function BlackByItself() {
  const t = useTranslate();
  const { blackMode } = useSettings();
  // The list shows blackMode.value from the settings context, so the context has to change along
  // with the mode that is set on the native side.
  const choose = (mode: BlackMode) => {
    blackMode.replace(mode);
    setBlackMode(mode);
  };
  return (
    <Section title={t('settings.blackByItself')} hint={t('settings.blackByItselfHint')}>
      <ChoiceList
        hideLabel
        label={t('settings.blackByItself')}
        value={blackMode.value}
        onChange={choose}
        options={[
          { value: 'off', label: t('settings.blackOff'), hint: t('settings.blackOffHint') },
          { value: 'gentle', label: t('settings.blackGentle'), hint: t('settings.blackGentleHint') },
          { value: 'eyes-free', label: t('settings.blackEyesFree'), hint: t('settings.blackEyesFreeHint') },
        ]}
      />
    </Section>
  );
}

/** Whether tips show, and a way to see them all again. */
export function Tips() {
  const t = useTranslate();
  const on = useTipsOn();
  // This state lives in the settings context and not in the section, so the note that confirms a
  // reset is still there when the section is mounted again under the same context.
  const [wasReset, setWasReset] = useSettings().tipsWereReset;
  const reset = () => {
    resetTips();
    setWasReset(true);
  };
  return (
    <Section title={t('settings.tips')}>
      <SwitchRow label={t('settings.showTips')} hint={t('settings.tipsHint')} checked={on} onChange={setTipsOn} />
      <Stack>
        <Keys>
          <Key onClick={reset}>{t('settings.tipsReset')}</Key>
          {wasReset && <Note>{t('settings.tipsResetDone')}</Note>}
        </Keys>
      </Stack>
    </Section>
  );
}

/** Whether decorative pictures show beside replies. */
export function Pictures() {
  const t = useTranslate();
  const on = useShowAmbient();
  return (
    <Section title={t('settings.pictures')} hint={t('settings.picturesHint')}>
      <SwitchRow label={t('settings.showAmbient')} checked={on} onChange={setShowAmbient} />
    </Section>
  );
}
