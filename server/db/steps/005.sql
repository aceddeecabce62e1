-- Every kind of bill, by the name of its screens. `place` is the order of first approval: a bill keeps it for good.
-- `posted` holds what no query needs, as it came.
CREATE TABLE bill (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  kind TEXT NOT NULL,
  number TEXT NOT NULL,
  time TEXT NOT NULL,
  user INTEGER NOT NULL REFERENCES user,
  approved INTEGER NOT NULL DEFAULT 0,
  place INTEGER,
  customer INTEGER REFERENCES customer,
  supplier INTEGER REFERENCES supplier,
  account INTEGER REFERENCES account,
  warehouse INTEGER REFERENCES warehouse,
  to_warehouse INTEGER REFERENCES warehouse,
  salesman INTEGER REFERENCES salesman,
  source INTEGER REFERENCES bill,
  price_type INTEGER NOT NULL DEFAULT 1,
  pagetype INTEGER NOT NULL DEFAULT 0,
  total AMOUNT_INT NOT NULL DEFAULT 0,
  discount AMOUNT_INT NOT NULL DEFAULT 0,
  cost AMOUNT_INT NOT NULL DEFAULT 0,
  actual AMOUNT_INT NOT NULL DEFAULT 0,
  deposit AMOUNT_INT NOT NULL DEFAULT 0,
  total_sum AMOUNT_INT NOT NULL DEFAULT 0,
  balance AMOUNT_INT NOT NULL DEFAULT 0,
  money AMOUNT_INT NOT NULL DEFAULT 0,
  debt AMOUNT_INT NOT NULL DEFAULT 0,
  integral_val AMOUNT_INT NOT NULL DEFAULT 0,
  state INTEGER NOT NULL DEFAULT 0,
  is_stop INTEGER NOT NULL DEFAULT 0,
  shorttitle TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  files TEXT NOT NULL DEFAULT '',
  posted TEXT NOT NULL DEFAULT '{}'
);
CREATE UNIQUE INDEX bill_number ON bill (kind, number);
CREATE INDEX bill_time ON bill (kind, time);
CREATE INDEX bill_place ON bill (place);
CREATE INDEX bill_source ON bill (source) WHERE source IS NOT NULL;
CREATE INDEX bill_customer ON bill (customer, kind) WHERE customer IS NOT NULL;
CREATE INDEX bill_supplier ON bill (supplier, kind) WHERE supplier IS NOT NULL;

-- `nums` counts the line's unit, `base` the base unit as it was at the save. `made` 1: new goods of an assembly.
-- `done` is how much of an order's line later bills took, in base units.
CREATE TABLE bill_line (
  id INTEGER PRIMARY KEY,
  bill INTEGER NOT NULL REFERENCES bill ON DELETE CASCADE,
  place INTEGER NOT NULL,
  made INTEGER NOT NULL DEFAULT 0,
  party INTEGER,
  goods INTEGER NOT NULL REFERENCES goods,
  attr TEXT NOT NULL DEFAULT '',
  unit INTEGER REFERENCES unit,
  warehouse INTEGER REFERENCES warehouse,
  batch TEXT NOT NULL DEFAULT '',
  empty_batch INTEGER NOT NULL DEFAULT 0,
  product_time TEXT NOT NULL DEFAULT '',
  serial TEXT NOT NULL DEFAULT '',
  nums AMOUNT_INT NOT NULL,
  base AMOUNT_INT NOT NULL,
  done AMOUNT_INT NOT NULL DEFAULT 0,
  nums1 AMOUNT_INT NOT NULL DEFAULT 0,
  price AMOUNT_INT NOT NULL DEFAULT 0,
  discount AMOUNT_INT NOT NULL DEFAULT 0,
  discountprice AMOUNT_INT NOT NULL DEFAULT 0,
  total AMOUNT_INT NOT NULL DEFAULT 0,
  tax_price AMOUNT_INT,
  tax_rate AMOUNT_INT,
  tax AMOUNT_INT,
  tax_total AMOUNT_INT,
  tax_discountprice AMOUNT_INT,
  zp INTEGER NOT NULL DEFAULT 0,
  data TEXT NOT NULL DEFAULT '',
  posted TEXT NOT NULL DEFAULT '{}'
);
CREATE INDEX bill_line_bill ON bill_line (bill, place);
CREATE INDEX bill_line_goods ON bill_line (goods, party);

CREATE TABLE bill_expense (
  bill INTEGER NOT NULL REFERENCES bill ON DELETE CASCADE,
  place INTEGER NOT NULL,
  type INTEGER NOT NULL REFERENCES costtype,
  account INTEGER NOT NULL REFERENCES account,
  money AMOUNT_INT NOT NULL,
  data TEXT NOT NULL DEFAULT '',
  PRIMARY KEY (bill, place)
) WITHOUT ROWID;
CREATE INDEX bill_expense_type ON bill_expense (type);
CREATE INDEX bill_expense_account ON bill_expense (account);

-- The accounts that a money bill is paid into or from.
CREATE TABLE bill_account (
  bill INTEGER NOT NULL REFERENCES bill ON DELETE CASCADE,
  place INTEGER NOT NULL,
  account INTEGER NOT NULL REFERENCES account,
  money AMOUNT_INT NOT NULL,
  PRIMARY KEY (bill, place)
) WITHOUT ROWID;
CREATE INDEX bill_account_account ON bill_account (account);

-- What a money bill settles, signed like the open amount. It counts while its bill is approved.
-- `item` is the settled bill; a partner's opening arrears go by his own id, made negative.
CREATE TABLE settlement (
  bill INTEGER NOT NULL REFERENCES bill ON DELETE CASCADE,
  partner TEXT NOT NULL,
  item INTEGER NOT NULL,
  amount AMOUNT_INT NOT NULL,
  PRIMARY KEY (bill, partner, item)
) WITHOUT ROWID;
CREATE INDEX settlement_item ON settlement (item, partner);

-- Serial numbers: 1 came, -1 went.
CREATE TABLE book_serial (
  id INTEGER PRIMARY KEY,
  goods INTEGER NOT NULL REFERENCES goods,
  attr TEXT NOT NULL DEFAULT '',
  code TEXT NOT NULL,
  warehouse INTEGER NOT NULL REFERENCES warehouse,
  batch TEXT NOT NULL DEFAULT '',
  product_time TEXT NOT NULL DEFAULT '',
  moved INTEGER NOT NULL,
  time TEXT NOT NULL,
  type INTEGER NOT NULL,
  module TEXT NOT NULL DEFAULT '',
  bill INTEGER,
  line INTEGER NOT NULL DEFAULT 0
);
CREATE INDEX book_serial_goods ON book_serial (goods, code);
CREATE INDEX book_serial_code ON book_serial (code);
CREATE INDEX book_serial_bill ON book_serial (bill);

-- `place` orders the rows for the moving average. `value` is what came in at its own price; without one a row takes
-- the cost of its time. `returned` names the sale whose cost comes back. `added` is the line's share of what the bill's
-- head adds to its amount: further costs, less the discount on the whole.
ALTER TABLE book_stock ADD COLUMN place INTEGER NOT NULL DEFAULT 0;
ALTER TABLE book_stock ADD COLUMN value AMOUNT_INT;
ALTER TABLE book_stock ADD COLUMN returned INTEGER;
ALTER TABLE book_stock ADD COLUMN line INTEGER NOT NULL DEFAULT 0;
ALTER TABLE book_stock ADD COLUMN added AMOUNT_INT NOT NULL DEFAULT 0;
DROP INDEX book_stock_goods;
DROP INDEX book_stock_warehouse;
DROP INDEX book_stock_time;
CREATE INDEX book_stock_goods ON book_stock (goods, attr, place);
CREATE INDEX book_stock_time ON book_stock (time, type, bill, amount, nums1, total, cost, other_cost, added);

-- The sums of book_stock, which only these triggers write: what is there now, without reading its whole history.
CREATE TABLE stock (
  goods INTEGER NOT NULL,
  attr TEXT NOT NULL,
  warehouse INTEGER NOT NULL,
  batch TEXT NOT NULL,
  product_time TEXT NOT NULL,
  amount AMOUNT_INT NOT NULL,
  nums1 AMOUNT_INT NOT NULL,
  cost AMOUNT_INT NOT NULL,
  PRIMARY KEY (goods, attr, warehouse, batch, product_time)
) WITHOUT ROWID;
INSERT INTO stock SELECT goods, attr, warehouse, batch, product_time, sum(amount), sum(nums1), sum(cost)
  FROM book_stock GROUP BY goods, attr, warehouse, batch, product_time;
CREATE TRIGGER stock_entered AFTER INSERT ON book_stock BEGIN
  INSERT INTO stock
  VALUES (new.goods, new.attr, new.warehouse, new.batch, new.product_time, new.amount, new.nums1, new.cost)
  ON CONFLICT DO UPDATE
  SET amount = amount + excluded.amount, nums1 = nums1 + excluded.nums1, cost = cost + excluded.cost;
END;
CREATE TRIGGER stock_revalued AFTER UPDATE OF cost ON book_stock BEGIN
  UPDATE stock SET cost = cost + new.cost - old.cost
  WHERE goods = new.goods AND attr = new.attr AND warehouse = new.warehouse AND batch = new.batch
    AND product_time = new.product_time;
END;
CREATE TRIGGER stock_taken_back AFTER DELETE ON book_stock BEGIN
  UPDATE stock SET amount = amount - old.amount, nums1 = nums1 - old.nums1, cost = cost - old.cost
  WHERE goods = old.goods AND attr = old.attr AND warehouse = old.warehouse AND batch = old.batch
    AND product_time = old.product_time;
END;
