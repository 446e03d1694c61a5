/**
 * German map texts, which address the user as “du”. The speed text must keep {n}, as the
 * dictionary test compares placeholders with the English.
 */
export const maps = {
  'map.cannotDraw': 'Die Karte lässt sich auf diesem Gerät nicht zeichnen. Was sie zeigt, steht unten als Liste.',
  'map.speedNow': '{n} km/h: Tippen führt zurück zu deinem Standort',
  'map.kmh': 'km/h',
  'map.chosenPlace': 'Gewählter Ort',
  'map.backToMe': 'Zurück zu deinem Standort',
  'map.noLocation': 'Dein Standort war nicht zu ermitteln. Prüfe, ob Mivora ihn verwenden darf, und versuch es noch einmal.',
};
