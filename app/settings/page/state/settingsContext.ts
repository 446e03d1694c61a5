import { createContext, use } from 'react';
import type { ConnectionNotes } from './useConnectionNotes';
import type { PageState } from './usePageState';
import type { Setting } from './useSetting';
import type { SettingsData } from './useSettingsData';

/** What outlives the page when it is built again for another server. */
export interface SettingsFrame extends ConnectionNotes {
  /** The other server that was chosen; null for the current one. */
  server: string | null;
  /** The server that the sections below the chooser belong to, whichever it is. */
  at: string;
  /** The server that the other sections belong to. */
  current: string;
  onServer: (base: string | null) => void;
}

interface SettingsState extends SettingsFrame, SettingsData, PageState {
  /** The loads of the chosen server that the server chooser tells of. */
  toldByChooser: Setting<unknown>['load'][];
}

export const SettingsContext = createContext<SettingsState | null>(null);

/** The state of the settings page, for its sections. */
export function useSettings() {
  const settings = use(SettingsContext);
  if (!settings) throw new Error('A settings section is rendered outside the settings page');
  return settings;
}
