-- A line that leaves from three batches has three rows here, but one tax: its rows share it, like its amount.
ALTER TABLE book_stock ADD COLUMN tax AMOUNT_INT NOT NULL DEFAULT 0;
ALTER TABLE book_stock ADD COLUMN gift INTEGER NOT NULL DEFAULT 0;
UPDATE book_stock SET gift = line.zp, tax = iif(
    book_stock.id = (SELECT min(id) FROM book_stock AS same WHERE same.bill = line.bill AND same.line = line.place),
    ifnull(line.tax, 0) * iif(amount < 0, -1, 1), 0)
  FROM bill_line AS line
  WHERE line.bill = book_stock.bill AND line.place = book_stock.line AND type IN (1, 3, 4, 5, 6, 7)
    AND (line.zp <> 0 OR line.tax <> 0);
DROP INDEX book_stock_time;
CREATE INDEX book_stock_time ON book_stock
  (time, type, bill, goods, attr, warehouse, gift, amount, nums1, total, tax, cost, other_cost, added);
-- The same by goods: the reports of a whole year read it in this order, without sorting a million rows.
CREATE INDEX book_stock_sums ON book_stock
  (goods, attr, time, type, bill, warehouse, gift, amount, nums1, total, tax, cost, other_cost, added);
