/*
 * Declares the settings entries for how the app looks and moves: text size, bars, menu order,
 * scrolling with the voice, the black screen, tips, feedback and pictures. Most of the components
 * read a device setting through its own hook and hand the change straight to the matching setter,
 * so they hold no copy that could go stale. The black screen and feedback entries instead work on
 * values loaded into the shared settings state, and therefore name a load and stay hidden until a
 * value has arrived.
 */
import { Minus, Plus } from 'lucide-react';
import { useState, useSyncExternalStore } from 'react';
import { setFeedback } from '~/core/api/settings/settings';
import { setShowAmbient, useAdvancedMode, useShowAmbient } from '~/core/device/switches';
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
import { formatNumber } from '~/i18n/runtime';
import { Keys, Stack } from '~/settings/page/Stack';
import { type SettingsSection, useSettings } from '~/settings/page/settingsData';
import { useTexts } from '~/settings/page/texts';
import { MenuOrderSection, menuOrderTexts } from '~/settings/sections/orderLists';
import { setFullScreenOnScroll, useFullScreenOnScroll } from '~/shell/bars/bars';
import { menuSectionLabels } from '~/shell/nav/sections';
import { currentTextSize, setTextSize, textSizeEvent } from '~/shell/start/textSize/textSize';
import { type TextSizeId, textSizes } from '~/shell/start/textSize/textSizes';
import { resetTips, setTipsOn, useTipsOn } from '~/shell/tips/tips';
import { Key } from '~/shell/ui/Key';
import { Note } from '~/shell/ui/Note';
import { ChoiceList } from '~/shell/ui/rows/ChoiceList';
import { Section } from '~/shell/ui/rows/Section';
import { SwitchRow } from '~/shell/ui/rows/SwitchRow';

const fullScreenTexts = ['fullScreen.enter', 'fullScreen.onScroll'] as const;

/** Whether the bars fold away on scrolling. */
function FullScreen() {
  const t = useTexts(fullScreenTexts);
  const on = useFullScreenOnScroll();
  return (
    <Section title={t('fullScreen.enter')}>
      <SwitchRow label={t('fullScreen.onScroll')} checked={on} onChange={setFullScreenOnScroll} />
    </Section>
  );
}

const followAlongTexts = ['settings.followAlong', 'settings.followAlongHint', 'settings.scrollWithVoice'] as const;

/** Whether a thread scrolls with the voice that reads it. */
function FollowAlong() {
  const t = useTexts(followAlongTexts);
  const on = useFollowAlongOn();
  return (
    <Section title={t('settings.followAlong')} hint={t('settings.followAlongHint')}>
      <SwitchRow label={t('settings.scrollWithVoice')} checked={on} onChange={setFollowAlongOn} />
    </Section>
  );
}

const followLeadTexts = [
  'settings.followLead',
  'settings.followLeadHint',
  'settings.lessLead',
  'settings.leadSeconds',
  'settings.moreLead',
  'settings.reset',
] as const;

/** How far the highlighted sentence runs ahead of the voice. */
function FollowLead() {
  const t = useTexts(followLeadTexts);
  // The stored lead is the single source for the text, the limits of both keys and the reset key,
  // so a change made anywhere that the hook reports updates them together.
  const lead = useFollowLead();
  // One decimal is forced both ways, so a lead of 1 reads as 1.0 and the text keeps its form while
  // stepping. The separator follows the language.
  const seconds = formatNumber(lead, { minimumFractionDigits: 1, maximumFractionDigits: 1 });
  // Builds a click handler for one step down (-1) or up (1). It does not clamp the result itself;
  // the keys are disabled at the minimum and maximum instead. With a lead of 1 and a step of 0.5,
  // step(-1) would set 0.5.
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

const blackTexts = [
  'settings.blackByItself',
  'settings.blackByItselfHint',
  'settings.blackOff',
  'settings.blackOffHint',
  'settings.blackGentle',
  'settings.blackGentleHint',
  'settings.blackEyesFree',
  'settings.blackEyesFreeHint',
] as const;

/** When the phone turns its screen black without being asked. */
function BlackByItself() {
  const t = useTexts(blackTexts);
  // This value comes from the shared settings state, not from a hook of its own, which is why
  // choosing a mode has to update two places.
  const { blackMode } = useSettings();
  // Replaces the shared value first, so that the list shows the new choice at once, and then
  // passes the mode to the native side. Leaving out the first call would keep the old option
  // selected here; leaving out the second would change only the display.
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

const tipsTexts = [
  'settings.tips',
  'settings.showTips',
  'settings.tipsHint',
  'settings.tipsReset',
  'settings.tipsResetDone',
] as const;

/** Whether tips show, and a way to see them all again. */
function Tips() {
  const t = useTexts(tipsTexts);
  const on = useTipsOn();
  // Lives only as long as this component. Once the tips are reset the confirmation stays beside
  // the key, and it is gone when the section is mounted anew.
  const [wasReset, setWasReset] = useState(false);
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

const picturesTexts = ['settings.pictures', 'settings.picturesHint', 'settings.showAmbient'] as const;

/** Whether decorative pictures show beside replies. */
function Pictures() {
  const t = useTexts(picturesTexts);
  const on = useShowAmbient();
  return (
    <Section title={t('settings.pictures')} hint={t('settings.picturesHint')}>
      <SwitchRow label={t('settings.showAmbient')} checked={on} onChange={setShowAmbient} />
    </Section>
  );
}

/** The sizes that are offered outside advanced mode. */
const plainTextSizes: TextSizeId[] = ['small', 'default', 'large', 'max'];

/**
 * Subscribes to text size changes and returns the matching unsubscribe, as useSyncExternalStore
 * expects. It sits at module level so that its identity stays the same; a function made during
 * rendering would cause a new subscription after each render.
 */
function onTextSize(listener: () => void): () => void {
  window.addEventListener(textSizeEvent, listener);
  return () => window.removeEventListener(textSizeEvent, listener);
}

/**
 * The labels are taken from the table of sizes, so a size added there brings its text key along.
 */
const textSizeTexts = ['settings.textSize', 'settings.textSizeHint', ...textSizes.map(({ label }) => label)] as const;

/** The size of all text. It follows a pinch too. */
function TextSize() {
  const t = useTexts(textSizeTexts);
  const advanced = useAdvancedMode();
  // Reads the size from outside React, so a change that is announced by the event but not made
  // with these keys, such as a pinch, also moves the pressed key.
  const current = useSyncExternalStore(onTextSize, currentTextSize);
  // The size in use is offered even when it is not one of the plain ones. Someone who chose such a
  // size in advanced mode, or reached it by a pinch, still sees a pressed key after leaving that
  // mode; the other extra sizes disappear.
  const offered = textSizes.filter(({ id }) => advanced || id === current || plainTextSizes.includes(id));
  return (
    <Section title={t('settings.textSize')} hint={t('settings.textSizeHint')}>
      <Keys>
        {offered.map(({ id, label }) => (
          <Key
            key={id}
            className="text-size-key"
            on={id === current}
            aria-pressed={id === current}
            onClick={() => setTextSize(id)}
          >
            {t(label)}
          </Key>
        ))}
      </Keys>
    </Section>
  );
}

const feedbackTexts = ['settings.feedback', 'settings.feedbackNote', 'settings.feedbackSend'] as const;

/** Whether the user's answers in What's new are passed on to the makers of the app. */
function FeedbackSwitch() {
  const t = useTexts(feedbackTexts);
  // The server whose settings are shown is passed along with the change, so that the answer goes
  // to that server.
  const { current: server, feedback } = useSettings();
  const { value, change, error } = feedback;
  // From here on the value is present. If env_off is set, the switch shows off and is disabled
  // whatever the stored choice says: on true with env_off true gives an unchecked row. The stored
  // choice itself is left alone, since only the displayed state combines the two.
  if (!value) return null;
  return (
    <Section title={t('settings.feedback')} hint={t('settings.feedbackNote')}>
      <SwitchRow
        label={t('settings.feedbackSend')}
        checked={value.on && !value.env_off}
        disabled={value.env_off}
        error={error}
        onChange={(on) => change({ ...value, on }, () => setFeedback(on, { server }))}
      />
    </Section>
  );
}

/**
 * Each entry pairs the text keys of a section with its content. Where words holds more keys than
 * the component's own list, the rest belong to texts used by its inner parts or stored elsewhere,
 * so a new text has to be added to the list by hand.
 */
export const displaySections: SettingsSection[] = [
  { id: 'text-size', words: textSizeTexts, Content: TextSize },
  { id: 'full-screen', words: fullScreenTexts, Content: FullScreen },
  {
    id: 'menu-order',
    words: [...menuOrderTexts, ...Object.values(menuSectionLabels), 'nav.menu'],
    Content: MenuOrderSection,
  },
  {
    id: 'follow-along',
    words: followAlongTexts,
    Content: FollowAlong,
  },
  {
    id: 'black-by-itself',
    words: blackTexts,
    // The component reads this value without a check of its own, so the entry must name the load
    // here and stay hidden until the value is present.
    needs: ({ blackMode }) => [blackMode.load],
    shows: ({ blackMode }) => blackMode.value,
    Content: BlackByItself,
  },
  {
    id: 'tips',
    words: [...tipsTexts, 'common.tipNever'],
    Content: Tips,
  },
  {
    id: 'feedback',
    words: feedbackTexts,
    needs: ({ feedback }) => [feedback.load],
    // Two things hide this entry: a value that has not arrived, and one whose applies flag is not
    // set. The component itself checks only the first.
    shows: ({ feedback }) => feedback.value?.applies,
    Content: FeedbackSwitch,
  },
  {
    id: 'follow-lead',
    words: followLeadTexts,
    // Only the finer adjustment is kept for advanced mode; the switch for scrolling with the voice
    // has no such condition.
    shows: ({ advanced }) => advanced,
    Content: FollowLead,
  },
  {
    id: 'pictures',
    words: picturesTexts,
    Content: Pictures,
  },
];
