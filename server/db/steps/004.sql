CREATE TABLE goods (
  id INTEGER PRIMARY KEY AUTOINCREMENT,
  name TEXT NOT NULL,
  number TEXT NOT NULL DEFAULT '',
  spec TEXT NOT NULL DEFAULT '',
  code TEXT NOT NULL DEFAULT '',
  class INTEGER REFERENCES goods_class,
  brand INTEGER REFERENCES brand,
  unit INTEGER REFERENCES unit,
  buy AMOUNT_INT NOT NULL DEFAULT 0,
  sell AMOUNT_INT NOT NULL DEFAULT 0,
  retail AMOUNT_INT NOT NULL DEFAULT 0,
  p1 AMOUNT_INT NOT NULL DEFAULT 0,
  p2 AMOUNT_INT NOT NULL DEFAULT 0,
  p3 AMOUNT_INT NOT NULL DEFAULT 0,
  p4 AMOUNT_INT NOT NULL DEFAULT 0,
  p5 AMOUNT_INT NOT NULL DEFAULT 0,
  p6 AMOUNT_INT NOT NULL DEFAULT 0,
  p7 AMOUNT_INT NOT NULL DEFAULT 0,
  p8 AMOUNT_INT NOT NULL DEFAULT 0,
  p9 AMOUNT_INT NOT NULL DEFAULT 0,
  p10 AMOUNT_INT NOT NULL DEFAULT 0,
  location TEXT NOT NULL DEFAULT '',
  data TEXT NOT NULL DEFAULT '',
  stocktip AMOUNT_INT NOT NULL DEFAULT 0,
  integral AMOUNT_INT NOT NULL DEFAULT 0,
  quality_day INTEGER NOT NULL DEFAULT 0,
  quality_tips_day INTEGER NOT NULL DEFAULT 0,
  quality_type TEXT NOT NULL DEFAULT 'day',
  imgs TEXT NOT NULL DEFAULT '',
  open_multi_unit INTEGER NOT NULL DEFAULT 0,
  def_price INTEGER NOT NULL DEFAULT 0,
  def_code INTEGER NOT NULL DEFAULT 0,
  is_package INTEGER NOT NULL DEFAULT 0,
  productstate INTEGER NOT NULL DEFAULT 0,
  version INTEGER NOT NULL DEFAULT 1
);
CREATE INDEX goods_stopped ON goods (productstate);
CREATE INDEX goods_of_class ON goods (class);
CREATE INDEX goods_of_brand ON goods (brand);
CREATE INDEX goods_of_unit ON goods (unit);
CREATE INDEX goods_name ON goods (name, spec);
CREATE INDEX goods_number ON goods (number);
CREATE INDEX goods_code ON goods (code);

-- Up to three units beside the base unit; one of them holds `ratio` base units.
CREATE TABLE goods_unit (
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  slot INTEGER NOT NULL,
  unit INTEGER NOT NULL REFERENCES unit,
  ratio AMOUNT_INT NOT NULL CHECK (ratio > 0),
  PRIMARY KEY (goods, slot),
  UNIQUE (goods, unit)
) WITHOUT ROWID;
CREATE INDEX goods_unit_unit ON goods_unit (unit);

-- Red and small, red and large …: an item is named by the ids of its attribute values, joined by "_".
CREATE TABLE goods_item (
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  item TEXT NOT NULL,
  name TEXT NOT NULL,
  place INTEGER NOT NULL,
  PRIMARY KEY (goods, item)
) WITHOUT ROWID;
CREATE TABLE goods_value (
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  value INTEGER NOT NULL REFERENCES attr,
  PRIMARY KEY (goods, value)
) WITHOUT ROWID;
CREATE INDEX goods_value_value ON goods_value (value);

-- What differs from the goods' own prices and barcode. Slot 0 is the base unit, item '' the whole goods.
CREATE TABLE goods_price (
  goods INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  slot INTEGER NOT NULL,
  item TEXT NOT NULL,
  buy AMOUNT_INT NOT NULL DEFAULT 0,
  sell AMOUNT_INT NOT NULL DEFAULT 0,
  retail AMOUNT_INT NOT NULL DEFAULT 0,
  p1 AMOUNT_INT NOT NULL DEFAULT 0,
  p2 AMOUNT_INT NOT NULL DEFAULT 0,
  p3 AMOUNT_INT NOT NULL DEFAULT 0,
  p4 AMOUNT_INT NOT NULL DEFAULT 0,
  p5 AMOUNT_INT NOT NULL DEFAULT 0,
  p6 AMOUNT_INT NOT NULL DEFAULT 0,
  p7 AMOUNT_INT NOT NULL DEFAULT 0,
  p8 AMOUNT_INT NOT NULL DEFAULT 0,
  p9 AMOUNT_INT NOT NULL DEFAULT 0,
  p10 AMOUNT_INT NOT NULL DEFAULT 0,
  code TEXT NOT NULL DEFAULT '',
  PRIMARY KEY (goods, slot, item)
) WITHOUT ROWID;
CREATE INDEX goods_price_code ON goods_price (code);

CREATE VIEW barcode AS
  SELECT code, id AS goods, 0 AS slot, '' AS item FROM goods WHERE code <> ''
  UNION ALL
  SELECT code, goods, slot, item FROM goods_price WHERE code <> '';

CREATE TABLE goods_package (
  package INTEGER NOT NULL REFERENCES goods ON DELETE CASCADE,
  part INTEGER NOT NULL REFERENCES goods,
  nums AMOUNT_INT NOT NULL,
  PRIMARY KEY (package, part)
) WITHOUT ROWID;
CREATE INDEX goods_package_part ON goods_package (part);

-- The price levels p1 to p10 in use. With a percentage the application proposes that part of the selling price.
CREATE TABLE price_level (level TEXT PRIMARY KEY, name TEXT NOT NULL, percent AMOUNT_INT) WITHOUT ROWID;
