import type { ReactNode } from 'react';
import { type TextKey, type TextParams, useTranslate } from '~/i18n/runtime';

/** Gives out only some texts. */
export interface TextsOf<Key extends TextKey> {
  (key: Key, params?: TextParams): string;
  rich(key: Key, params: Record<string, ReactNode>): ReactNode;
}

/**
 * As `useTranslate`, for the fields of a settings section. They can say only what the section lists, and so what “Find a
 * setting” finds.
 */
export const useTexts = <const Key extends TextKey>(_listed: readonly Key[]): TextsOf<Key> => useTranslate();
