/** A text as it may stand in a picture. */
export const inXml = (text: string) =>
  // eslint-disable-next-line no-control-regex -- they would make the picture unreadable
  text.replace(/[\0-\x08\x0b\x0c\x0e-\x1f]/g, "").replace(/[&<>"]/g, (character) => `&#${character.charCodeAt(0)};`);
