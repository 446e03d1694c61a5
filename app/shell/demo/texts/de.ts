/*
 * The demo's conversations and canned answer in German, as plain data without logic. It is loaded
 * when German is the app's language, and the `{connect}` mark in `answer` is then filled with the
 * translated name of the key. The user is addressed with "du" throughout, in the talks, the steps
 * and the answer alike, so new text should keep to that.
 */
import type { DemoTexts } from '~/shell/demo/demoTexts';

/**
 * In `said` the user speaks first and the turns alternate, so entries are added in pairs: the
 * login talk has four, the others two. The type accepts a list of any length and wouldn't notice a
 * turn left out. Each recap repeats facts from its talk, such as the 14 km and the hourly train,
 * so the two change together. Line breaks inside the backticks belong to the text, which is why
 * those lines aren't indented. The commit message stays in English, as the name of a commit would.
 */
export const demoTexts: DemoTexts = {
  talks: {
    tour: {
      title: 'Was kann Mivora?',
      recap: 'Was du hier tun kannst, und wie du es ausprobierst: Schreib eine Antwort.',
      said: [
        'Was kann ich mit dieser App machen?',
        `Deine Coding-Agenten laufen auf deinem eigenen Computer. Von hier aus kannst du

1. jede Unterhaltung **mitlesen**, antworten oder eine neue beginnen
2. dir die Antworten **anhören**, während der Text mitläuft
3. Fragen der Agenten **beantworten** und ihre Schritte freigeben, wo du auch bist

Das hier ist die Demo: Die Threads sind erfunden, und kein Agent hört zu. Schreib trotzdem eine Antwort und sieh, wie etwas zurückkommt.`,
      ],
    },
    loginTest: {
      title: 'Wackeligen Login-Test reparieren',
      recap:
        'Der Login-Test war schneller als das Sitzungs-Cookie. Jetzt wartet er auf die Weiterleitung, und die Korrektur ist committet.',
      said: [
        'Der Login-Test schlägt etwa bei jedem zehnten Lauf fehl. Findest du heraus, warum?',
        `Gefunden. Der Test klickt auf **Anmelden** und liest sofort die Kontoseite, aber das Sitzungs-Cookie wird erst gesetzt, wenn die Weiterleitung fertig ist. Bei einem langsamen Lauf lädt die Seite ohne es.

Der Test wartet jetzt auf die Weiterleitung statt immer eine halbe Sekunde. Danach lief er 200-mal ohne Fehler.`,
        'Schön. Bitte committen.',
        'Erledigt: `Wait for the redirect in the login test`. Eine Datei geändert, alle Tests bestehen.',
      ],
    },
    walk: {
      title: 'Wanderung fürs Wochenende planen',
      recap: 'Eine Runde von 14 km über den Grat, und jede Stunde fährt ein Zug zurück.',
      said: [
        'Such mir für Samstag eine Tageswanderung, zu der ich mit dem Zug komme.',
        `Nimm die Runde über den Grat, 14 km von Bahnhof zu Bahnhof:

1. Zug um **9:12**, Ankunft um **10:05**
2. Durch den Buchenwald hinauf zum Grat, etwa zwei Stunden
3. Mittagessen in der alten Mühle, geöffnet bis **15:00**
4. Am Fluss entlang hinunter ins nächste Dorf

Zurück fährt jede Stunde um 20 nach ein Zug. Nach 16:00 kann es regnen, also würde ich nicht später losgehen.`,
      ],
    },
    releaseNotes: {
      title: 'Versionshinweise zusammenfassen',
      recap: 'Die neue Version in fünf Zeilen. Nur das kürzere Zeitlimit solltest du dir vor dem Update ansehen.',
      said: [
        'Fass die Versionshinweise der neuen Version in fünf Zeilen zusammen.',
        `1. Seiten laden beim Kaltstart etwa ein Drittel schneller.
2. Formulare behalten das Getippte, wenn die Verbindung abbricht.
3. Die Option \`timeout\` steht jetzt auf 10 s; vorher waren es 30 s.
4. Zwei alte Optionen sind weg, und dieses Projekt nutzt keine davon.
5. Elf Korrekturen, die meisten für Text von rechts nach links.`,
      ],
    },
  },
  steps: ['Liest deine Nachricht', 'Denkt nach', 'Schreibt eine Antwort'],
  answer: `Das hier ist die Demo, deshalb liest kein Agent deine Nachricht. Mit deinem eigenen Server würde der Agent dieses Threads sie jetzt aufgreifen, und seine Antwort würde hier erscheinen, auf Wunsch auch vorgelesen.

Wenn du so weit bist, tippe oben auf **{connect}**.`,
};
