/*
 * Gathers in one object what decides which sections show: the loads handed in as `data`, the hash,
 * the device and the features on offer. It keeps no state of its own. The hooks are called while
 * the object is built, so each must run on every render, in the same order, and none may move
 * behind a condition.
 */
import { isNative } from '~/core/native/bridge';
import { useAdvancedMode } from '~/core/net/features/advancedMode';
import {
  useBridgesEnabled,
  useDefaultAgentEnabled,
  useFeature,
  useMailAccountsEnabled,
  useModelsViewEnabled,
  usePromptsViewEnabled,
  useServicesEnabled,
  useSpeechMusicLogEnabled,
  useStorageEnabled,
  useTraktEnabled,
} from '~/core/net/features/featureHooks';
import { useCurrentServerBase } from '~/core/pairing/pairings';
import type { SettingsData } from './useSettingsData';

/** All that decides which sections show: the page's loads, the device, and what the servers offer. */
export function useSectionFacts(data: SettingsData, hash: string) {
  return {
    ...data,
    hash,
    native: isNative(),
    advanced: useAdvancedMode(),
    hasAddress: useCurrentServerBase() !== '',
    offers: {
      bridges: useBridgesEnabled(),
      contacts: useFeature('contacts'),
      defaultAgent: useDefaultAgentEnabled(),
      mail: useMailAccountsEnabled(),
      models: useModelsViewEnabled(),
      music: useFeature('music'),
      musicLog: useSpeechMusicLogEnabled(),
      personas: useFeature('personas'),
      prompts: usePromptsViewEnabled(),
      services: useServicesEnabled(),
      storage: useStorageEnabled(),
      trakt: useTraktEnabled(),
    },
  };
}

/**
 * Derived from the returned object, so a fact added there is typed for its readers at once.
 */
export type SectionFacts = ReturnType<typeof useSectionFacts>;
