-- The books. Every balance is the sum of its party's rows. A row names its bill by `module` and `bill`;
-- an opening has neither. `type` is the code that its ledger shows.
CREATE TABLE book_customer (
  id INTEGER PRIMARY KEY,
  party INTEGER NOT NULL REFERENCES customer,
  amount AMOUNT_INT NOT NULL,
  time TEXT NOT NULL,
  type INTEGER NOT NULL,
  module TEXT NOT NULL DEFAULT '',
  bill INTEGER,
  discount AMOUNT_INT NOT NULL DEFAULT 0
);
CREATE INDEX book_customer_party ON book_customer (party, type, amount, discount);
CREATE INDEX book_customer_bill ON book_customer (bill, module);

CREATE TABLE book_supplier (
  id INTEGER PRIMARY KEY,
  party INTEGER NOT NULL REFERENCES supplier,
  amount AMOUNT_INT NOT NULL,
  time TEXT NOT NULL,
  type INTEGER NOT NULL,
  module TEXT NOT NULL DEFAULT '',
  bill INTEGER,
  discount AMOUNT_INT NOT NULL DEFAULT 0
);
CREATE INDEX book_supplier_party ON book_supplier (party, type, amount, discount);
CREATE INDEX book_supplier_bill ON book_supplier (bill, module);

CREATE TABLE book_account (
  id INTEGER PRIMARY KEY,
  party INTEGER NOT NULL REFERENCES account,
  amount AMOUNT_INT NOT NULL,
  time TEXT NOT NULL,
  type INTEGER NOT NULL,
  module TEXT NOT NULL DEFAULT '',
  bill INTEGER,
  text TEXT NOT NULL,
  user INTEGER REFERENCES user
);
CREATE INDEX book_account_party ON book_account (party, type, amount);
CREATE INDEX book_account_time ON book_account (time);
CREATE INDEX book_account_bill ON book_account (bill, module);

-- Stored value of customers.
CREATE TABLE book_stored (
  id INTEGER PRIMARY KEY,
  party INTEGER NOT NULL REFERENCES customer,
  amount AMOUNT_INT NOT NULL,
  time TEXT NOT NULL,
  type INTEGER NOT NULL,
  module TEXT NOT NULL DEFAULT '',
  bill INTEGER
);
CREATE INDEX book_stored_party ON book_stored (party, amount);
CREATE INDEX book_stored_bill ON book_stored (bill, module);

CREATE TABLE book_points (
  id INTEGER PRIMARY KEY,
  party INTEGER NOT NULL REFERENCES customer,
  amount AMOUNT_INT NOT NULL,
  time TEXT NOT NULL,
  type INTEGER NOT NULL,
  module TEXT NOT NULL DEFAULT '',
  bill INTEGER,
  user INTEGER REFERENCES user,
  data TEXT NOT NULL DEFAULT ''
);
CREATE INDEX book_points_party ON book_points (party, amount);
CREATE INDEX book_points_bill ON book_points (bill, module);

-- Quantities in the base unit. `cost` is the value that came or went, `total` the line's amount without tax,
-- `other_cost` its share of the bill's expense items. What goes out is negative in every column.
CREATE TABLE book_stock (
  id INTEGER PRIMARY KEY,
  goods INTEGER NOT NULL REFERENCES goods,
  attr TEXT NOT NULL DEFAULT '',
  warehouse INTEGER NOT NULL REFERENCES warehouse,
  batch TEXT NOT NULL DEFAULT '',
  product_time TEXT NOT NULL DEFAULT '',
  amount AMOUNT_INT NOT NULL,
  nums1 AMOUNT_INT NOT NULL DEFAULT 0,
  cost AMOUNT_INT NOT NULL,
  other_cost AMOUNT_INT NOT NULL DEFAULT 0,
  total AMOUNT_INT NOT NULL,
  time TEXT NOT NULL,
  type INTEGER NOT NULL,
  module TEXT NOT NULL DEFAULT '',
  bill INTEGER
);
CREATE INDEX book_stock_goods ON book_stock (goods, attr, warehouse);
CREATE INDEX book_stock_warehouse ON book_stock (warehouse, amount, nums1, cost);
CREATE INDEX book_stock_time ON book_stock (time, type);
CREATE INDEX book_stock_bill ON book_stock (bill, module);
