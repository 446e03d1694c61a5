/*
 * The demo's conversations and canned answer in Italian, as plain data without logic. It is loaded
 * when Italian is the app's language, and the loading code then puts the key's translated name
 * where `{connect}` stands. The user is addressed as "tu", and the steps are in the third person,
 * saying what the agent does: it reads, thinks and writes.
 */
import type { DemoTexts } from '~/shell/demo/demoTexts';

/**
 * The keys under `talks` are fixed by the type and stay in English; only the values are
 * translated, and a missing talk is a type error. What the type leaves open is the order in
 * `said`, where the user speaks first and the agent has every second turn. The release notes
 * promise five lines in the recap and in the request, so their list must keep five entries. Blank
 * lines in the template strings set the numbered lists apart from the sentences around them, and
 * are part of the text.
 */
export const demoTexts: DemoTexts = {
  talks: {
    tour: {
      title: 'Che cosa sa fare Mivora?',
      recap: 'Che cosa puoi fare qui, e come provarlo: scrivi una risposta.',
      said: [
        'Che cosa posso fare con questa app?',
        `I tuoi agenti di coding lavorano sul tuo computer. Da qui puoi

1. **leggere** ogni conversazione mentre avviene, e rispondere o iniziarne una nuova
2. **ascoltare** le risposte mentre il testo le segue
3. **rispondere** alle domande di un agente e approvare i suoi passi, ovunque tu sia

Questa è la demo: i thread sono inventati e nessun agente ascolta. Scrivi comunque una risposta, e guarda come arriva la replica.`,
      ],
    },
    loginTest: {
      title: 'Correggere il test di login instabile',
      recap:
        'Il test di login era più veloce del cookie di sessione. Ora aspetta il reindirizzamento, e il commit della correzione è fatto.',
      said: [
        'Il test di login fallisce circa una volta su dieci. Riesci a capire perché?',
        `Trovato. Il test fa clic su **Accedi** e legge subito la pagina dell’account, ma il cookie di sessione viene impostato solo alla fine del reindirizzamento. Quando tutto va piano, la pagina si carica senza.

Ora il test aspetta il reindirizzamento invece di mezzo secondo fisso. L’ho eseguito 200 volte: nessun errore.`,
        'Bene. Fai il commit, per favore.',
        'Fatto: `Wait for the redirect in the login test`. Un file modificato, e tutti i test passano.',
      ],
    },
    walk: {
      title: 'Organizzare una camminata nel weekend',
      recap: 'Un anello di 14 km lungo la cresta, con un treno di ritorno ogni ora.',
      said: [
        'Trovami per sabato una camminata di un giorno che posso raggiungere in treno.',
        `Prova l’anello della cresta, 14 km da stazione a stazione:

1. Treno alle **9:12**, arrivo alle **10:05**
2. Salita nella faggeta fino alla cresta, circa due ore
3. Pranzo al vecchio mulino, aperto fino alle **15:00**
4. Discesa lungo il fiume fino al paese successivo

I treni di ritorno partono ai 20 di ogni ora. Dopo le 16:00 può piovere, quindi non partirei più tardi.`,
      ],
    },
    releaseNotes: {
      title: 'Riassumere le note di rilascio',
      recap: 'La nuova versione in cinque righe. Solo il timeout più breve merita un’occhiata prima di aggiornare.',
      said: [
        'Riassumi in cinque righe le note della nuova versione.',
        `1. Le pagine si caricano circa un terzo più in fretta al primo avvio.
2. I moduli conservano ciò che è stato scritto quando cade la connessione.
3. L’opzione \`timeout\` è ora di 10 s per impostazione predefinita; era di 30 s.
4. Due vecchie opzioni non ci sono più, e questo progetto non usa nessuna delle due.
5. Undici correzioni, quasi tutte per il testo da destra a sinistra.`,
      ],
    },
  },
  steps: ['Legge il tuo messaggio', 'Ci pensa su', 'Scrive una risposta'],
  answer: `Questa è la demo, quindi nessun agente legge il tuo messaggio. Con il tuo server, l’agente di questo thread lo prenderebbe in carico ora e la sua risposta apparirebbe qui, anche letta ad alta voce se vuoi.

Quando vuoi iniziare, tocca **{connect}** in alto.`,
};
