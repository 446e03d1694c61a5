/*
 * Shows the sites' sign-in controls in a titled section and keeps the latest message they report.
 * Each report replaces the text and the failure mark of the one before, and an empty text leaves
 * no note on screen.
 */
import { useState } from 'react';
import { SiteSignIns } from '~/devices/sites/SiteSignIns';
import { useTranslate } from '~/i18n/runtime';
import { Note } from '~/shell/ui/Note';
import { Section } from '~/shell/ui/rows/Section';

/** The sites that the app's own browser is signed in to. */
export function AppSignInsCard() {
  const t = useTranslate();
  const [note, setNote] = useState<{ text: string; failed?: boolean }>();
  return (
    <Section title={t('bridges.appSignIns')} hint={t('settings.bridgeFirst')} testId="app-sign-ins">
      <p className="hint">{t('bridges.appSignInsWhy')}</p>
      <SiteSignIns onNote={(text, failed) => setNote({ text, failed })} />
      {note?.text && <Note failed={note.failed}>{note.text}</Note>}
    </Section>
  );
}
