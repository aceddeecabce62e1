-- What one line of a bill has moved is found without reading the other lines.
DROP INDEX book_stock_bill;
CREATE INDEX book_stock_bill ON book_stock (bill, module, line);
