-- What counts have corrected of a goods is found without reading its sales.
CREATE INDEX book_stock_counted ON book_stock (goods, attr, warehouse) WHERE module = 'roomCheck';
