/**
 * Spanish map texts, in the familiar “tú” form. {n} in the speed text may move within the sentence
 * but not change its name.
 */
export const maps = {
  'map.cannotDraw': 'El mapa no se puede dibujar en este dispositivo. Lo que muestra está en la lista de abajo.',
  'map.speedNow': 'Vas a {n} km/h: toca para volver a donde estás',
  'map.kmh': 'km/h',
  'map.chosenPlace': 'El lugar elegido',
  'map.backToMe': 'Volver a donde estás',
  'map.noLocation': 'No se pudo obtener tu ubicación. Comprueba que Mivora pueda usarla e inténtalo de nuevo.',
};
