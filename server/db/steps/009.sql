-- A place is told only while a movement names it: a bill that was taken back leaves no empty row behind.
DROP TRIGGER stock_taken_back;
CREATE TRIGGER stock_taken_back AFTER DELETE ON book_stock BEGIN
  UPDATE stock SET amount = amount - old.amount, nums1 = nums1 - old.nums1, cost = cost - old.cost
  WHERE goods = old.goods AND attr = old.attr AND warehouse = old.warehouse AND batch = old.batch
    AND product_time = old.product_time;
  DELETE FROM stock
  WHERE goods = old.goods AND attr = old.attr AND warehouse = old.warehouse AND batch = old.batch
    AND product_time = old.product_time AND amount = 0 AND nums1 = 0 AND cost = 0
    AND NOT EXISTS (SELECT 1 FROM book_stock book WHERE book.goods = old.goods AND book.attr = old.attr
      AND book.warehouse = old.warehouse AND book.batch = old.batch AND book.product_time = old.product_time);
END;
DELETE FROM stock
WHERE amount = 0 AND nums1 = 0 AND cost = 0
  AND NOT EXISTS (SELECT 1 FROM book_stock book WHERE book.goods = stock.goods AND book.attr = stock.attr
    AND book.warehouse = stock.warehouse AND book.batch = stock.batch AND book.product_time = stock.product_time);
