/**
 * French map texts, in the “vous” form. The space before the colon in the speed text is required
 * by the test's French spacing rule.
 */
export const maps = {
  'map.cannotDraw': 'La carte ne peut pas être dessinée sur cet appareil. Son contenu est listé ci-dessous.',
  'map.speedNow': 'Vous roulez à {n} km/h : touchez pour revenir à votre position',
  'map.kmh': 'km/h',
  'map.chosenPlace': 'Le lieu choisi',
  'map.backToMe': 'Revenir à votre position',
  'map.noLocation': 'Votre position est introuvable. Vérifiez que Mivora peut l’utiliser, puis réessayez.',
};
