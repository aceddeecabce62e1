-- An item that was traded keeps its row when its goods is saved without it, and is only no longer offered. So does the
-- plain goods, as item '', once it has got items; it stands there as long as any other item does.
ALTER TABLE goods_item ADD COLUMN offered INTEGER NOT NULL DEFAULT 1;
CREATE VIEW offered_item AS SELECT goods, item, name, place FROM goods_item WHERE offered = 1 AND item <> '';

-- Its prices stay with it, and its barcode finds nothing.
DROP VIEW barcode;
CREATE VIEW barcode AS
  SELECT code, id AS goods, 0 AS slot, '' AS item FROM goods WHERE code <> ''
  UNION ALL
  SELECT code, goods, slot, item FROM goods_price
  WHERE code <> '' AND (item = '' OR EXISTS (
    SELECT 1 FROM offered_item WHERE goods = goods_price.goods AND item = goods_price.item
  ));

-- An item is called after its values: 白|大. Whoever gives one of them another name renames the item.
CREATE VIEW item_called AS
  SELECT goods, item, (
    SELECT group_concat(attr.name, '|' ORDER BY key)
    FROM json_each('["' || replace(item, '_', '","') || '"]') JOIN attr ON attr.id = CAST(value AS INTEGER)
  ) AS name FROM goods_item;
CREATE TRIGGER item_made AFTER INSERT ON goods_item BEGIN
  UPDATE goods_item
  SET name = ifnull((SELECT name FROM item_called WHERE goods = new.goods AND item = new.item), name)
  WHERE goods = new.goods AND item = new.item;
END;
CREATE TRIGGER value_renamed AFTER UPDATE OF name ON attr WHEN old.name <> new.name BEGIN
  UPDATE goods_item
  SET name = ifnull((SELECT name FROM item_called WHERE goods = goods_item.goods AND item = goods_item.item), name)
  WHERE goods IN (SELECT goods FROM goods_value WHERE value = new.id);
END;

-- Rows that a save has deleted, although bills or the books still name them, and names that were changed since.
UPDATE goods_item
  SET name = ifnull((SELECT name FROM item_called WHERE goods = goods_item.goods AND item = goods_item.item), name);
INSERT OR IGNORE INTO goods_item (goods, item, name, place, offered)
  SELECT goods, attr, '', 0, 0 FROM bill_line WHERE attr <> ''
  UNION SELECT goods, attr, '', 0, 0 FROM book_stock WHERE attr <> '';
INSERT OR IGNORE INTO goods_item (goods, item, name, place, offered)
  SELECT DISTINCT goods, '', '', 0, 1 FROM goods_item WHERE goods NOT IN (SELECT goods FROM offered_item);
INSERT OR IGNORE INTO goods_item (goods, item, name, place, offered)
  SELECT DISTINCT goods, '', '', 0, 0 FROM offered_item
  WHERE goods IN (SELECT goods FROM bill_line WHERE attr = '' UNION SELECT goods FROM book_stock WHERE attr = '');
INSERT OR IGNORE INTO goods_value (goods, value)
  SELECT goods, attr.id FROM goods_item, json_each('["' || replace(item, '_', '","') || '"]')
  JOIN attr ON attr.id = CAST(value AS INTEGER) WHERE item <> '';
