/**
 * Spanish texts for server access, contacts and mail accounts. The dictionary test rejects curly
 * or straight double quotes here, and a question mark that has no “¿” before it.
 */
export const people = {
  'peopleAccess.hint': 'Quién puede usar este servidor y con qué rol',
  'peopleAccess.addLabel': 'Añadir a alguien por correo',
  'people.title': 'Contactos',
  'people.searchPlaceholder': 'Busca por nombre, número o correo',
  'people.searchBox': 'Busca en los contactos',
  'people.phones': 'Números de teléfono',
  'people.textStarting': 'Iniciando el chat…',
  'mailSetup.intro': 'Las cuentas de correo de las que este servidor guarda Recibidos, Enviados y Spam. Nunca se borra nada en tu proveedor.',
  'mailSetup.add': 'Añadir una cuenta',
};
