import type { ComponentType } from 'react';
import type { TextKey } from '~/i18n/runtime';
import { ConnectAssistant } from '~/settings/agents/ConnectAssistant';
import { DefaultAgentPanel } from '~/settings/agents/DefaultAgentPanel';
import { Messages } from '~/settings/chats/Messages';
import { SiteSignInsSection } from '~/settings/chats/SiteSignInsSection';
import { BlackByItself, FollowAlong, FollowLead, FullScreen, Pictures, Tips } from '~/settings/device/displaySections';
import { MenuOrderSection } from '~/settings/device/MenuOrderSection';
import { ServerAddress } from '~/settings/device/ServerAddress';
import { TextSize } from '~/settings/device/TextSize';
import { ThisDevice } from '~/settings/device/ThisDevice';
import { LocationSection } from '~/settings/notifications/LocationSection';
import { Notifications } from '~/settings/notifications/Notifications';
import { LanguageSection } from '~/settings/speech/LanguageSection';
import { Microphone } from '~/settings/speech/Microphone';
import { Balance } from '~/settings/speech/music/Balance';
import { MusicApp } from '~/settings/speech/music/MusicApp';
import { MusicBedSection } from '~/settings/speech/music/MusicBedSection';
import { MusicMoodSection } from '~/settings/speech/music/MusicMoodSection';
import { SpeechDefault, Speed, Thinking, WebSpeechSection } from '~/settings/speech/readingSections';
import { SpeechHere } from '~/settings/speech/SpeechHere';
import { VoiceSection } from '~/settings/speech/VoiceSection';
import { WhenBusy } from '~/settings/speech/WhenBusy';
import { Advanced } from '~/settings/storage/Advanced';
import { StorageRetention } from '~/settings/storage/StorageRetention';
import { StremioAddons } from '~/settings/watch/StremioAddons';
import { TraktSettings } from '~/settings/watch/TraktSettings';
import { FeedbackSwitch } from '~/settings/you/FeedbackSwitch';
import { PersonalSettingsForm } from '~/settings/you/PersonalSettingsForm';
import type { GroupId } from './groups';
import type { SectionFacts } from './state/useSectionFacts';
import type { Setting } from './state/useSetting';

export interface SettingsSection {
  /** Also its anchor on the page. */
  id: string;
  /** Without one it stands on the index. */
  group?: GroupId;
  /** The texts that a search looks through. The first is its title. */
  words: [title: TextKey, ...TextKey[]];
  /** It belongs to the server that was chosen for the settings; all others to this device or the current server. */
  followsChoice?: boolean;
  /** What must have loaded before it is known whether it shows. */
  needs?: (facts: SectionFacts) => Setting<unknown>['load'][];
  /** It is visible while this returns something truthy; without a rule, always. */
  shows?: (facts: SectionFacts) => unknown;
  /** What it draws; or, in `to`, the page that its row leads to. */
  Content?: ComponentType;
  to?: string;
}

/** Every section, in the order of the page, of a search and of the index. */
export const settingsSections: SettingsSection[] = [
  {
    id: 'this-device',
    group: 'device',
    words: [
      'settings.thisDevice',
      'settings.test',
      'settings.pairAgain',
      'settings.unpair',
      'settings.otherServers',
      'settings.addServer',
      'settings.makeCurrent',
      'settings.removeServer',
      'settings.serverOrder',
    ],
    Content: ThisDevice,
  },
  {
    id: 'server-address',
    group: 'device',
    words: ['settings.serverAddress', 'settings.serverAddressHint', 'settings.saveAndTest'],
    shows: ({ advanced, pairing }) => advanced || !pairing,
    Content: ServerAddress,
  },
  {
    id: 'devices',
    group: 'device',
    followsChoice: true,
    words: ['devices.title'],
    shows: ({ managesDevices }) => managesDevices,
    to: '/settings/devices',
  },
  {
    id: 'people-access',
    group: 'device',
    followsChoice: true,
    words: ['peopleAccess.title', 'peopleAccess.hint', 'peopleAccess.addLabel'],
    needs: ({ peopleAccess }) => [peopleAccess],
    shows: ({ peopleAccess }) => peopleAccess.data,
    to: '/settings/people-view',
  },
  {
    id: 'services',
    group: 'device',
    words: ['settings.services', 'settings.servicesHint', 'services.homeChoice', 'services.deviceChoice'],
    shows: ({ offers }) => offers.services,
    to: '/settings/services-view',
  },
  { id: 'text-size', group: 'display', words: ['settings.textSize', 'settings.textSizeHint'], Content: TextSize },
  { id: 'full-screen', group: 'display', words: ['fullScreen.enter', 'fullScreen.onScroll'], Content: FullScreen },
  {
    id: 'menu-order',
    group: 'display',
    words: ['settings.menuOrder', 'settings.menuOrderHint', 'nav.menu'],
    Content: MenuOrderSection,
  },
  {
    id: 'follow-along',
    group: 'display',
    words: ['settings.followAlong', 'settings.scrollWithVoice', 'settings.followAlongHint'],
    Content: FollowAlong,
  },
  {
    id: 'black-by-itself',
    group: 'display',
    words: ['settings.blackByItself', 'settings.blackGentle', 'settings.blackEyesFree', 'settings.blackByItselfHint'],
    needs: ({ blackMode }) => [blackMode.load],
    shows: ({ blackMode }) => blackMode.value,
    Content: BlackByItself,
  },
  {
    id: 'tips',
    group: 'display',
    words: ['settings.tips', 'settings.showTips', 'settings.tipsHint', 'settings.tipsReset', 'common.tipNever'],
    Content: Tips,
  },
  {
    id: 'feedback',
    group: 'display',
    words: ['settings.feedback', 'settings.feedbackSend', 'settings.feedbackNote'],
    needs: ({ feedback }) => [feedback.load],
    shows: ({ feedback }) => feedback.value?.applies,
    Content: FeedbackSwitch,
  },
  {
    id: 'follow-lead',
    group: 'display',
    words: ['settings.followLead', 'settings.followLeadHint'],
    shows: ({ advanced }) => advanced,
    Content: FollowLead,
  },
  {
    id: 'pictures',
    group: 'display',
    words: ['settings.pictures', 'settings.showAmbient', 'settings.picturesHint'],
    Content: Pictures,
  },
  {
    id: 'check-what-i-said',
    group: 'speech',
    words: [
      'settings.voiceInput',
      'settings.checkWhatISaid',
      'settings.checkWhatISaidHint',
      'settings.tidyOffer',
      'settings.tidyOfferHint',
      'settings.blockOffensive',
      'settings.blockOffensiveHint',
    ],
    Content: Microphone,
  },
  {
    id: 'speech-here',
    group: 'speech',
    words: [
      'settings.speechHere',
      'settings.speakHere',
      'settings.alertSound',
      'settings.messageSound',
      'settings.toneSoundsAbout',
    ],
    needs: ({ phoneSpeech }) => [phoneSpeech.load],
    shows: ({ phoneSpeech }) => phoneSpeech.value,
    Content: SpeechHere,
  },
  {
    id: 'web-speech-here',
    group: 'speech',
    words: ['settings.webSpeechHere', 'settings.webSpeakHere', 'settings.webSpeakHereAbout'],
    shows: ({ native, hasAddress }) => !native && hasAddress,
    Content: WebSpeechSection,
  },
  {
    id: 'when-busy',
    group: 'speech',
    words: [
      'settings.whenBusy',
      'settings.whenBusyAbout',
      'settings.quietReplies',
      'settings.quietRepliesAbout',
      'settings.calendarHolds',
      'settings.calendarHoldsAbout',
      'settings.catchUp',
    ],
    needs: ({ phoneSpeech }) => [phoneSpeech.load],
    shows: ({ phoneSpeech: { value } }) => value?.enabled && value.calendar,
    Content: WhenBusy,
  },
  {
    id: 'speech-default',
    group: 'speech',
    followsChoice: true,
    words: ['settings.speechDefault', 'settings.speechDefaultServerWide'],
    needs: ({ speechDefault }) => [speechDefault.load],
    shows: ({ speechDefault: { value }, advanced, hash }) =>
      value?.level && (advanced || value.set || hash === '#speech-default'),
    Content: SpeechDefault,
  },
  {
    id: 'thinking',
    group: 'speech',
    followsChoice: true,
    words: ['thread.thinkingSpeech', 'settings.thinkingSpeechDefault', 'settings.thinkingSpeechDefaultNote'],
    needs: ({ thinking }) => [thinking.load],
    shows: ({ thinking }) => thinking.value,
    Content: Thinking,
  },
  {
    id: 'speed-reset',
    group: 'speech',
    words: ['speech.speed', 'speech.speedReset', 'speech.speedResetNote'],
    Content: Speed,
  },
  {
    id: 'language',
    group: 'speech',
    followsChoice: true,
    words: ['settings.language', 'settings.languageHint', 'settings.localeHint'],
    needs: ({ language }) => [language.load],
    shows: ({ language }) => language.value,
    Content: LanguageSection,
  },
  {
    id: 'voice',
    group: 'speech',
    words: ['settings.voice', 'settings.madeOn', 'settings.voiceModePhone', 'settings.voiceModeServer'],
    needs: ({ voice }) => [voice.load],
    shows: ({ voice }) => voice.value?.can_phone,
    Content: VoiceSection,
  },
  {
    id: 'music-app',
    group: 'music',
    words: ['settings.musicApp', 'settings.musicAppHint'],
    needs: ({ phoneSpeech, handoff }) => [phoneSpeech.load, handoff.load],
    shows: ({ phoneSpeech, handoff }) => phoneSpeech.value?.enabled && handoff.value,
    Content: MusicApp,
  },
  {
    id: 'music-bed',
    group: 'music',
    words: ['settings.musicBed', 'settings.musicBedNote', 'settings.musicBedSource', 'settings.musicBedStyle'],
    needs: ({ musicBed }) => [musicBed.load],
    shows: ({ musicBed }) => musicBed.value?.choices,
    Content: MusicBedSection,
  },
  {
    id: 'music-mood',
    group: 'music',
    words: ['settings.musicMood', 'settings.musicMoodNote', 'media.mood'],
    needs: ({ mood }) => [mood.load],
    shows: ({ mood }) => mood.value?.moods.length,
    Content: MusicMoodSection,
  },
  {
    id: 'balance',
    group: 'music',
    followsChoice: true,
    words: ['settings.balance', 'settings.balanceHint', 'settings.balanceSpeech', 'settings.balanceMusic'],
    needs: ({ balance, offers }) => (offers.music ? [balance.load] : []),
    shows: ({ balance, offers }) => offers.music && balance.value !== undefined,
    Content: Balance,
  },
  {
    id: 'about-you',
    group: 'music',
    words: ['settings.aboutYou', 'settings.aboutYouNote', 'settings.aboutYouUsePhone', 'settings.aboutYouSignIn'],
    needs: ({ personal }) => [personal],
    shows: ({ personal }) => personal.data?.groups,
    Content: PersonalSettingsForm,
  },
  {
    id: 'trakt',
    group: 'music',
    words: ['settings.trakt', 'settings.traktHint', 'settings.traktConnect'],
    needs: ({ watch }) => [watch],
    shows: ({ offers }) => offers.trakt,
    Content: TraktSettings,
  },
  {
    id: 'stremio-addons',
    group: 'music',
    words: ['settings.stremioAddons', 'settings.stremioAddonsHint', 'settings.stremioAddonAddress'],
    needs: ({ advanced, watch }) => (advanced ? [watch] : []),
    shows: ({ advanced, watch }) => advanced && watch.data,
    Content: StremioAddons,
  },
  {
    id: 'music-log',
    group: 'music',
    words: ['settings.musicLog', 'settings.musicLogHint', 'musicLog.title'],
    shows: ({ offers }) => offers.musicLog,
    to: '/music-log',
  },
  {
    id: 'notifications',
    group: 'notifications',
    words: [
      'settings.notifications',
      'settings.notifyClosed',
      'settings.alertsFromServer',
      'settings.alertsNeeds',
      'settings.alertsWarn',
      'settings.notifyFromServers',
    ],
    needs: ({ notifier }) => [notifier.load],
    shows: ({ notifier }) => notifier.value,
    Content: Notifications,
  },
  {
    id: 'location',
    group: 'notifications',
    words: [
      'settings.location',
      'settings.locationAsk',
      'settings.locationAskAbout',
      'settings.locationShare',
      'settings.locationShareAbout',
      'settings.locationRough',
      'settings.locationRoughAbout',
      'settings.locationAlerts',
      'settings.locationAlertsAbout',
      'settings.locationKeep',
      'settings.locationKeepAbout',
      'settings.historyKeepFor',
      'settings.historyForgetAll',
    ],
    needs: ({ location, locationHistory }) => [location.load, ...(location.value ? [locationHistory.load] : [])],
    shows: ({ location }) => location.value,
    Content: LocationSection,
  },
  {
    id: 'messages',
    group: 'chats',
    words: ['settings.messages', 'settings.readOnOpen', 'settings.readOnOpenHint'],
    needs: ({ readReceipts, currentBridges }) => [readReceipts.load, currentBridges],
    shows: ({ readReceipts, currentBridges }) => readReceipts.value && currentBridges.data,
    Content: Messages,
  },
  {
    id: 'contacts',
    group: 'chats',
    followsChoice: true,
    words: ['settings.contacts'],
    shows: ({ offers }) => offers.contacts,
    to: '/settings/contacts',
  },
  {
    id: 'mail',
    group: 'chats',
    words: ['mailSetup.title', 'mailSetup.add', 'mailSetup.intro'],
    shows: ({ offers }) => offers.mail,
    to: '/settings/mail-view',
  },
  {
    id: 'bridges',
    group: 'chats',
    followsChoice: true,
    words: ['bridges.title'],
    needs: ({ bridges, offers }) => (offers.bridges ? [bridges] : []),
    shows: ({ bridges, offers }) => offers.bridges && bridges.data,
    to: '/settings/bridges',
  },
  {
    id: 'personas',
    group: 'chats',
    followsChoice: true,
    words: ['settings.personas'],
    shows: ({ offers }) => offers.personas,
    to: '/settings/personas',
  },
  {
    id: 'sign-ins',
    group: 'chats',
    words: [
      'settings.signIns',
      'settings.facebookInApp',
      'settings.facebookBridge',
      'settings.signIn',
      'settings.signOut',
    ],
    shows: ({ native }) => native,
    Content: SiteSignInsSection,
  },
  {
    id: 'connect-assistant',
    group: 'coding',
    followsChoice: true,
    words: ['settings.connectAssistant', 'settings.connectSteps'],
    needs: ({ connector }) => [connector],
    shows: ({ connector: { data } }) => data?.secret_url || data?.url,
    Content: ConnectAssistant,
  },
  {
    id: 'default-agent',
    group: 'coding',
    words: ['settings.defaultAgent', 'settings.defaultAgentHint'],
    shows: ({ offers }) => offers.defaultAgent,
    Content: DefaultAgentPanel,
  },
  {
    id: 'coding-agents',
    group: 'coding',
    followsChoice: true,
    words: ['settings.codingAgents'],
    to: '/settings/agents',
  },
  { id: 'presets', group: 'coding', followsChoice: true, words: ['settings.presets'], to: '/settings/presets' },
  {
    id: 'prompts',
    group: 'coding',
    words: ['settings.prompts', 'settings.promptsHint', 'prompts.personas'],
    shows: ({ offers }) => offers.prompts,
    to: '/settings/prompts-view',
  },
  {
    id: 'models',
    group: 'coding',
    words: ['settings.models', 'settings.modelsHint', 'models.suggestions'],
    shows: ({ offers }) => offers.models,
    to: '/settings/models-view',
  },
  {
    id: 'projects',
    group: 'coding',
    followsChoice: true,
    words: ['settings.projectFolders'],
    to: '/settings/projects',
  },
  {
    id: 'advanced',
    words: [
      'settings.advanced',
      'settings.advancedHint',
      'settings.audioMode',
      'settings.audioModeHint',
      'settings.hiddenFiles',
      'settings.hiddenFilesHint',
      'settings.inspectable',
      'settings.inspectableHint',
    ],
    Content: Advanced,
  },
  {
    id: 'storage',
    words: ['settings.storage', 'settings.storageHint', 'storage.clips', 'storage.musicLog', 'storage.history'],
    needs: ({ storage }) => [storage],
    shows: ({ storage }) => storage.data,
    Content: StorageRetention,
  },
];
