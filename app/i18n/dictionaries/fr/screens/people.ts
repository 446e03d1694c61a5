/**
 * French texts for server access, contacts and mail accounts. Apostrophes are the curly ’, which
 * the test allows; double quotation marks have to be « », with a space on the inner sides.
 */
export const people = {
  'peopleAccess.hint': 'Qui peut utiliser ce serveur, et avec quel rôle',
  'peopleAccess.addLabel': 'Ajouter quelqu’un par e-mail',
  'people.title': 'Vos contacts',
  'people.searchPlaceholder': 'Trouver par nom, numéro ou e-mail',
  'people.searchBox': 'Chercher des contacts',
  'people.phones': 'Numéros de téléphone',
  'people.textStarting': 'Ouverture de la discussion…',
  'mailSetup.intro': 'Les comptes e-mail dont ce serveur garde les dossiers Boîte de réception, Envoyés et Spam. Rien n’est jamais supprimé chez votre fournisseur.',
  'mailSetup.add': 'Ajouter un compte',
};
