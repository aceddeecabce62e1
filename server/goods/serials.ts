/** Every place that a serial number has been in; `here` is 1 where it lies now. */
export const serialPlaces = `SELECT goods, attr, code, warehouse, batch, sum(moved) AS here, max(id) AS last
  FROM book_serial GROUP BY goods, code, attr, warehouse, batch`;

/** It went out with a sale and lies nowhere now, so it can come back. */
export const isSold = (place: string) => `
  (SELECT sum(moved) FROM book_serial WHERE goods = ${place}.goods AND code = ${place}.code) = 0
  AND EXISTS (SELECT 1 FROM book_serial WHERE goods = ${place}.goods AND code = ${place}.code AND type IN (4, 6))`;
