/**
 * Italian map texts, in the familiar form; the dictionary test rejects the formal “Lei”. {n} in
 * the speed text must stay as spelled.
 */
export const maps = {
  'map.cannotDraw': 'La mappa non si può disegnare su questo dispositivo. Ciò che mostra è elencato qui sotto.',
  'map.speedNow': 'Velocità {n} km/h: tocca per tornare dove ti trovi',
  'map.kmh': 'km/h',
  'map.chosenPlace': 'Il luogo scelto',
  'map.backToMe': 'Torna dove ti trovi',
  'map.noLocation': 'Impossibile rilevare la tua posizione. Controlla che Mivora possa usarla, poi riprova.',
};
