/**
 * Swedish wording for the map; the unit stands inside the speed text itself, so the value for
 * `{n}` has to be the bare figure.
 */
export const maps = {
  'map.cannotDraw': 'Kartan kan inte ritas på den här enheten. Det den visar listas nedan.',
  'map.speedNow': 'Kör i {n} km/h: tryck för att gå tillbaka till där du är',
  'map.kmh': 'km/h',
  'map.chosenPlace': 'Den valda platsen',
  'map.backToMe': 'Tillbaka till där du är',
  'map.noLocation': 'Kunde inte hämta din plats. Kontrollera att Mivora får använda den och försök igen.',
};
