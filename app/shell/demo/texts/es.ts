/*
 * The demo's conversations and canned answer in Spanish, as plain data without logic. It is loaded
 * when Spanish is the app's language, and the key's translated name then takes the place of
 * `{connect}`. The user is addressed as "tú", and the steps are gerunds, as things going on at
 * that moment.
 */
import type { DemoTexts } from '~/shell/demo/demoTexts';

/**
 * `{connect}` has to stay exactly so, braces included: it is found by plain text, and a translated
 * or misspelt mark would be shown to the user as it is. Only its first occurrence is replaced, so
 * the answer can name the key once. The asterisks around it are outside the mark and stay in the
 * text after the replacement. In `said` the user's words come first and the turns alternate, which
 * the type can't check. The numbers recur between recap and talk: 14 km in the walk, five lines in
 * the release notes.
 */
export const demoTexts: DemoTexts = {
  talks: {
    tour: {
      title: '¿Qué puede hacer Mivora?',
      recap: 'Lo que puedes hacer aquí y cómo probarlo: escribe una respuesta.',
      said: [
        '¿Qué puedo hacer con esta app?',
        `Tus agentes de código funcionan en tu propio ordenador. Desde aquí puedes

1. **leer** cada conversación mientras ocurre, y responder o empezar otra
2. **escuchar** las respuestas mientras el texto las sigue
3. **contestar** a las preguntas de un agente y aprobar sus pasos, estés donde estés

Esto es la demo: los hilos son inventados y ningún agente escucha. Escribe una respuesta de todos modos y mira cómo llega la contestación.`,
      ],
    },
    loginTest: {
      title: 'Arreglar el test de acceso inestable',
      recap:
        'El test de acceso se adelantaba a la cookie de sesión. Ahora espera a la redirección, y el arreglo ya tiene su commit.',
      said: [
        'El test de acceso falla más o menos una de cada diez veces. ¿Puedes averiguar por qué?',
        `Ya lo tengo. El test pulsa **Iniciar sesión** y lee enseguida la página de la cuenta, pero la cookie de sesión no se crea hasta que termina la redirección. Cuando todo va lento, la página se carga sin ella.

Ahora el test espera a la redirección en lugar de medio segundo fijo. Lo he ejecutado 200 veces: ningún fallo.`,
        'Muy bien. Haz el commit, por favor.',
        'Hecho: `Wait for the redirect in the login test`. Un archivo cambiado, y todos los tests pasan.',
      ],
    },
    walk: {
      title: 'Planear una caminata de fin de semana',
      recap: 'Una ruta circular de 14 km por la cresta, con un tren de vuelta cada hora.',
      said: [
        'Búscame una caminata de un día para el sábado a la que pueda llegar en tren.',
        `Prueba la ruta de la cresta, 14 km de estación a estación:

1. Tren a las **9:12**, llegada a las **10:05**
2. Subida por el hayedo hasta la cresta, unas dos horas
3. Comida en el molino viejo, abierto hasta las **15:00**
4. Bajada junto al río hasta el pueblo siguiente

Los trenes de vuelta salen a y veinte de cada hora. Puede llover después de las 16:00, así que yo no saldría más tarde.`,
      ],
    },
    releaseNotes: {
      title: 'Resumir las notas de la versión',
      recap:
        'La nueva versión en cinco líneas. Solo conviene mirar el tiempo de espera, ahora más corto, antes de actualizar.',
      said: [
        'Resume las notas de la nueva versión en cinco líneas.',
        `1. Las páginas cargan cerca de un tercio más rápido al arrancar en frío.
2. Los formularios conservan lo escrito cuando se corta la conexión.
3. La opción \`timeout\` es ahora de 10 s por defecto; antes era de 30 s.
4. Desaparecen dos opciones antiguas, y este proyecto no usa ninguna.
5. Once correcciones, la mayoría para texto de derecha a izquierda.`,
      ],
    },
  },
  steps: ['Leyendo tu mensaje', 'Pensándolo', 'Escribiendo una respuesta'],
  answer: `Esto es la demo, así que ningún agente lee tu mensaje. Con tu propio servidor, el agente de este hilo lo recogería ahora y su respuesta aparecería aquí, también leída en voz alta si quieres.

Cuando quieras empezar, toca **{connect}** arriba.`,
};
