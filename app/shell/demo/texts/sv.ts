/*
 * The demo's conversations and canned answer in Swedish, as plain data without logic. It is loaded
 * when Swedish is the app's language, with `{connect}` then replaced by the key's translated name.
 * The user is addressed as "du", and the steps are short present-tense phrases without a subject.
 */
import type { DemoTexts } from '~/shell/demo/demoTexts';

/**
 * Times and figures have to agree within a talk: the 9:12 train arrives at 10:05, the mill is open
 * until 15:00, and the advice not to start later goes with the rain after 16:00. The turns in
 * `said` alternate from the user's first words on, so a talk ends with the agent when the count is
 * even, as in all four. The `answer` is the reply to whatever the user types, so it can't refer to
 * a particular thread or question.
 */
export const demoTexts: DemoTexts = {
  talks: {
    tour: {
      title: 'Vad kan Mivora göra?',
      recap: 'Vad du kan göra här, och hur du provar det: skriv ett svar.',
      said: [
        'Vad kan jag göra med den här appen?',
        `Dina kodagenter körs på din egen dator. Härifrån kan du

1. **läsa** varje konversation medan den pågår, och svara eller börja en ny
2. **lyssna** på svaren medan texten följer med
3. **svara** på en agents frågor och godkänna dess steg, var du än är

Det här är demon: trådarna är påhittade och ingen agent lyssnar. Skriv ett svar ändå, och se hur något kommer tillbaka.`,
      ],
    },
    loginTest: {
      title: 'Laga det ostadiga inloggningstestet',
      recap: 'Inloggningstestet hann före sessionskakan. Nu väntar det på omdirigeringen, och rättningen är incheckad.',
      said: [
        'Inloggningstestet misslyckas ungefär en gång av tio. Kan du ta reda på varför?',
        `Hittat. Testet klickar på **Logga in** och läser kontosidan direkt, men sessionskakan sätts först när omdirigeringen är klar. När det går långsamt laddas sidan utan den.

Nu väntar testet på omdirigeringen i stället för en fast halv sekund. Jag körde det 200 gånger: inga fel.`,
        'Fint. Checka in det, tack.',
        'Klart: `Wait for the redirect in the login test`. En fil ändrad, och alla tester går igenom.',
      ],
    },
    walk: {
      title: 'Planera en vandring i helgen',
      recap: 'En runda på 14 km över åsen, med ett tåg hem varje timme.',
      said: [
        'Hitta en dagsvandring på lördag som jag kan ta tåget till.',
        `Prova rundan över åsen, 14 km från station till station:

1. Tåg kl. **9:12**, framme kl. **10:05**
2. Upp genom bokskogen till åsen, ungefär två timmar
3. Lunch vid den gamla kvarnen, öppen till **15:00**
4. Ner längs ån till nästa by

Tågen hem går 20 över varje timme. Det kan regna efter 16:00, så jag skulle inte börja senare.`,
      ],
    },
    releaseNotes: {
      title: 'Sammanfatta versionsinformationen',
      recap: 'Den nya versionen på fem rader. Bara den kortare tidsgränsen behöver en titt innan du uppdaterar.',
      said: [
        'Sammanfatta informationen om den nya versionen på fem rader.',
        `1. Sidor laddas ungefär en tredjedel snabbare vid kallstart.
2. Formulär behåller det som skrivits när anslutningen bryts.
3. Alternativet \`timeout\` är nu 10 s som standard; det var 30 s.
4. Två gamla alternativ är borta, och projektet använder inget av dem.
5. Elva rättningar, de flesta för text från höger till vänster.`,
      ],
    },
  },
  steps: ['Läser ditt meddelande', 'Tänker efter', 'Skriver ett svar'],
  answer: `Det här är demon, så ingen agent läser ditt meddelande. Med din egen server skulle trådens agent ta hand om det nu, och svaret skulle visas här, även uppläst om du vill.

När du är redo trycker du på **{connect}** högst upp.`,
};
