/*
 * Lists the groups of settings in one place, each with its id, the key of its label and its icon,
 * and derives the types from that list.
 */
import { AudioLines, Bell, Code, MessagesSquare, Music, Smartphone, SunMoon } from 'lucide-react';

/** The groups of the settings page, in the order of its index. */
export const settingsGroups = [
  { id: 'device', label: 'settings.groupDevice', Icon: Smartphone },
  { id: 'display', label: 'settings.groupDisplay', Icon: SunMoon },
  { id: 'speech', label: 'settings.groupSpeech', Icon: AudioLines },
  { id: 'music', label: 'settings.groupMusic', Icon: Music },
  { id: 'notifications', label: 'settings.groupNotifications', Icon: Bell },
  { id: 'chats', label: 'settings.groupChats', Icon: MessagesSquare },
  { id: 'coding', label: 'settings.groupCoding', Icon: Code },
] as const;

export type SettingsGroup = (typeof settingsGroups)[number];
/**
 * `as const` keeps the ids literal, so this is a union from 'device' to 'coding', and a new entry
 * joins it by itself.
 */
export type GroupId = SettingsGroup['id'];
