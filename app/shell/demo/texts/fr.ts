/*
 * The demo's conversations and canned answer in French, as plain data without logic. It is loaded
 * when French is the app's language, and `{connect}` in the answer is then replaced by the key's
 * translated name. The app says "vous" to the user, while the user says "tu" to the agent, as in
 * "Peux-tu trouver pourquoi"; the difference runs through all the talks.
 */
import type { DemoTexts } from '~/shell/demo/demoTexts';

/**
 * The apostrophes are typographic (’), so they can stand in strings with single quotes; a straight
 * one would end the string and need escaping. The `steps` are noun phrases, shown one after the
 * other before the answer comes. `said` begins with the user and alternates, so the agent's turns
 * are at the odd indexes: in the login talk, 1 explains the cause and 3 reports the commit. Both
 * the type and the loading code accept an answer without `{connect}`, which would then simply not
 * name the key.
 */
export const demoTexts: DemoTexts = {
  talks: {
    tour: {
      title: 'Que peut faire Mivora ?',
      recap: 'Ce que vous pouvez faire ici, et comment l’essayer : écrivez une réponse.',
      said: [
        'Que puis-je faire avec cette app ?',
        `Vos agents de code tournent sur votre propre ordinateur. D’ici, vous pouvez

1. **lire** chaque conversation en direct, y répondre ou en commencer une autre
2. **écouter** les réponses pendant que le texte suit
3. **répondre** aux questions d’un agent et approuver ses étapes, où que vous soyez

Ceci est la démo : les fils sont inventés et aucun agent n’écoute. Écrivez quand même une réponse, et voyez comment la suite arrive.`,
      ],
    },
    loginTest: {
      title: 'Réparer le test de connexion instable',
      recap:
        'Le test de connexion devançait le cookie de session. Il attend maintenant la redirection, et le correctif est commité.',
      said: [
        'Le test de connexion échoue environ une fois sur dix. Peux-tu trouver pourquoi ?',
        `Trouvé. Le test clique sur **Se connecter** et lit aussitôt la page du compte, mais le cookie de session n’est posé qu’à la fin de la redirection. Quand tout est lent, la page se charge sans lui.

Le test attend maintenant la redirection au lieu d’une demi-seconde fixe. Je l’ai lancé 200 fois : aucun échec.`,
        'Bien. Fais le commit, s’il te plaît.',
        'C’est fait : `Wait for the redirect in the login test`. Un fichier modifié, et tous les tests passent.',
      ],
    },
    walk: {
      title: 'Prévoir une randonnée ce week-end',
      recap: 'Une boucle de 14 km par la crête, avec un train de retour toutes les heures.',
      said: [
        'Trouve-moi pour samedi une randonnée d’une journée accessible en train.',
        `Essayez la boucle de la crête, 14 km de gare à gare :

1. Train à **9:12**, arrivée à **10:05**
2. Montée par la hêtraie jusqu’à la crête, environ deux heures
3. Déjeuner au vieux moulin, ouvert jusqu’à **15:00**
4. Descente le long de la rivière jusqu’au village suivant

Un train de retour part à 20 de chaque heure. Il peut pleuvoir après 16:00, je ne partirais donc pas plus tard.`,
      ],
    },
    releaseNotes: {
      title: 'Résumer les notes de version',
      recap: 'La nouvelle version en cinq lignes. Seul le délai raccourci mérite un coup d’œil avant la mise à jour.',
      said: [
        'Résume en cinq lignes les notes de la nouvelle version.',
        `1. Les pages se chargent environ un tiers plus vite au premier démarrage.
2. Les formulaires gardent la saisie quand la connexion est coupée.
3. L’option \`timeout\` vaut maintenant 10 s par défaut, au lieu de 30 s.
4. Deux anciennes options ont disparu, et ce projet n’utilise ni l’une ni l’autre.
5. Onze correctifs, surtout pour le texte de droite à gauche.`,
      ],
    },
  },
  steps: ['Lecture de votre message', 'Réflexion', 'Rédaction d’une réponse'],
  answer: `Ceci est la démo, aucun agent ne lit donc votre message. Avec votre propre serveur, l’agent de ce fil le prendrait maintenant en charge, et sa réponse s’afficherait ici, lue à voix haute si vous le souhaitez.

Quand vous serez prêt, touchez **{connect}** en haut.`,
};
