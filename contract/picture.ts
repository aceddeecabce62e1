export const MOST_PICTURE_BYTES = 10 * 1024 * 1024;

/** The small version of a stored picture: /files/a.jpg → /files/a.s.jpg. A picture from elsewhere stands for itself. */
export const thumbOf = (address: string) => address.replace(/^(\/files\/[\w-]+)(\.\w+)$/, "$1.s$2");
