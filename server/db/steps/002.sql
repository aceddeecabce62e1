-- An id never comes back, so a grant, a phone or an old paper that still names a deleted record names no other one.
CREATE TABLE unit (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  number TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  version INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE brand (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  number TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  version INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE attribute (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  data TEXT NOT NULL DEFAULT '',
  place INTEGER NOT NULL DEFAULT 0,
  version INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE attr (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  pid INTEGER NOT NULL REFERENCES attribute ON DELETE CASCADE,
  name TEXT NOT NULL,
  version INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX attr_pid ON attr (pid);

CREATE TABLE goods_class (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  pid INTEGER REFERENCES goods_class,
  name TEXT NOT NULL,
  data TEXT NOT NULL DEFAULT '',
  version INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX goods_class_pid ON goods_class (pid);
CREATE TABLE customer_class (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  pid INTEGER REFERENCES customer_class,
  name TEXT NOT NULL,
  data TEXT NOT NULL DEFAULT '',
  version INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX customer_class_pid ON customer_class (pid);
CREATE TABLE supplier_class (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  pid INTEGER REFERENCES supplier_class,
  name TEXT NOT NULL,
  data TEXT NOT NULL DEFAULT '',
  version INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX supplier_class_pid ON supplier_class (pid);

CREATE TABLE gp_type (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  type INTEGER NOT NULL,
  name TEXT NOT NULL,
  data TEXT NOT NULL DEFAULT '',
  version INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE costtype (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  type INTEGER NOT NULL,
  name TEXT NOT NULL,
  data TEXT NOT NULL DEFAULT '',
  version INTEGER NOT NULL DEFAULT 1
);

CREATE TABLE salesman (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  data TEXT NOT NULL DEFAULT '',
  is_stop INTEGER NOT NULL DEFAULT 0,
  version INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE merchant (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  number TEXT NOT NULL DEFAULT '',
  contacts TEXT NOT NULL DEFAULT '',
  tel TEXT NOT NULL DEFAULT '',
  "add" TEXT NOT NULL DEFAULT '',
  bank TEXT NOT NULL DEFAULT '',
  account TEXT NOT NULL DEFAULT '',
  tax TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  version INTEGER NOT NULL DEFAULT 1
);
-- What stands on top of a shop's papers; shop 0 is for users without one.
CREATE TABLE letterhead (
  merchant INTEGER PRIMARY KEY,
  name TEXT NOT NULL,
  "add" TEXT NOT NULL,
  data TEXT NOT NULL
);

-- A grade buys at one of the price levels p1 to p10, or at a percentage of the selling price.
CREATE TABLE customer_grade (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  level TEXT,
  percent AMOUNT_INT
);
CREATE TABLE customer (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  number TEXT NOT NULL DEFAULT '',
  class INTEGER REFERENCES customer_class,
  grade INTEGER REFERENCES customer_grade,
  salesman INTEGER REFERENCES salesman,
  contacts TEXT NOT NULL DEFAULT '',
  tel TEXT NOT NULL DEFAULT '',
  "add" TEXT NOT NULL DEFAULT '',
  bank TEXT NOT NULL DEFAULT '',
  account TEXT NOT NULL DEFAULT '',
  tax TEXT NOT NULL DEFAULT '',
  birthday TEXT NOT NULL DEFAULT '',
  other TEXT NOT NULL DEFAULT '',
  email TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  is_def INTEGER NOT NULL DEFAULT 0,
  is_stop INTEGER NOT NULL DEFAULT 0,
  version INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX customer_stopped ON customer (is_stop);
CREATE INDEX customer_of_class ON customer (class);
CREATE INDEX customer_of_salesman ON customer (salesman);
CREATE INDEX customer_default ON customer (is_def) WHERE is_def = 1;
CREATE TABLE customer_address (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  customer INTEGER NOT NULL REFERENCES customer ON DELETE CASCADE,
  contacts TEXT NOT NULL DEFAULT '',
  tel TEXT NOT NULL DEFAULT '',
  "add" TEXT NOT NULL DEFAULT ''
);
CREATE INDEX customer_address_customer ON customer_address (customer);

CREATE TABLE supplier (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  number TEXT NOT NULL DEFAULT '',
  class INTEGER REFERENCES supplier_class,
  contacts TEXT NOT NULL DEFAULT '',
  tel TEXT NOT NULL DEFAULT '',
  "add" TEXT NOT NULL DEFAULT '',
  bank TEXT NOT NULL DEFAULT '',
  account TEXT NOT NULL DEFAULT '',
  tax TEXT NOT NULL DEFAULT '',
  other TEXT NOT NULL DEFAULT '',
  email TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  is_def INTEGER NOT NULL DEFAULT 0,
  is_stop INTEGER NOT NULL DEFAULT 0,
  version INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX supplier_stopped ON supplier (is_stop);
CREATE INDEX supplier_of_class ON supplier (class);

CREATE TABLE account (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  number TEXT NOT NULL DEFAULT '',
  createtime TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  is_def INTEGER NOT NULL DEFAULT 0,
  is_stop INTEGER NOT NULL DEFAULT 0,
  version INTEGER NOT NULL DEFAULT 1
);
CREATE TABLE warehouse (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  number TEXT NOT NULL DEFAULT '',
  contacts TEXT NOT NULL DEFAULT '',
  tel TEXT NOT NULL DEFAULT '',
  "add" TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  is_def INTEGER NOT NULL DEFAULT 0,
  is_stop INTEGER NOT NULL DEFAULT 0,
  version INTEGER NOT NULL DEFAULT 1
);

CREATE TABLE field_setting (
  module TEXT NOT NULL,
  field TEXT NOT NULL,
  label TEXT,
  show INTEGER NOT NULL,
  PRIMARY KEY (module, field)
) WITHOUT ROWID;
